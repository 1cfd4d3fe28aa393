import { onAppLifecycle } from '@/core/appLife'
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { createRepeatable } from '@/shared/outbox'
import { createPictureField, type PictureFieldOptions } from '@/shared/pictureField'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { showSnack, tellFailure } from '@/ui/feedback'
import { DAILY_PROMO_LIMIT, fetchPromoVideos, type PromoVideoSummary, submitPromoVideo } from './api'
import { normalizePromotionLink } from './promotionLink'

interface PromotionForm {
  /** As it was typed or pasted. */
  readonly linkText: string
  readonly submitting: boolean
}

/** The name under which `unsavedTexts` keeps the link. */
const PLACE = 'promotion link'

/** The form for a promotion video, and the list of earlier ones. */
export function createPromotion(page: Pick<Page, 'alive' | 'onClose'>, tools: PictureFieldOptions['tools'] = {}) {
  const videos = asyncHolder(fetchPromoVideos)
  // meanwhile a video may have been reviewed, or a new day with new tries begun
  page.onClose(onAppLifecycle((life) => life === 'resumed' && void videos.renewQuietly()))
  const form = stateHolder<PromotionForm>({ linkText: '', submitting: false })
  const screenshot = createPictureField(page, {
    crop: { title: '', ratios: [1] },
    pick: { maxWidth: 1920, maxHeight: 1920, quality: 85 },
    uploadLater: true,
    pickFailure: '无法访问相册，请检查权限设置',
    // not cropped, because reviewers need the whole screenshot
    tools: { cropImage: async (picture) => picture as File, ...tools },
  })

  function setPromotionLink(linkText: string) {
    form.patch({ linkText })
    if (linkText) unsavedTexts.keep(PLACE, linkText)
    else unsavedTexts.drop(PLACE)
  }
  // users leave the app for the screenshot, and the phone may end it meanwhile
  void unsavedTexts.ready().then(() => {
    if (!form.get().linkText) form.patch({ linkText: unsavedTexts.read(PLACE) ?? '' })
  })

  const linkToSend = () => (screenshot.state.get().shown ? normalizePromotionLink(form.get().linkText) : undefined)

  /** Sending the same video twice would use up the second try of the day. */
  const submissions = createRepeatable<unknown>()
  async function submit(link: string) {
    const picture = await screenshot.settle()
    const countIn = ({ records }: PromoVideoSummary) => records.filter(({ videoUrl }) => videoUrl === link).length
    // the list may already contain the link from a rejected try
    const known = videos.state.get().value ?? (await fetchPromoVideos().catch(() => undefined))
    await submissions.run(
      link,
      () => submitPromoVideo(link, picture),
      known && (async () => countIn(await fetchPromoVideos()) > countIn(known)),
    )
  }

  return {
    videos,
    form: form as Watchable<PromotionForm>,
    screenshot,
    isReady: () => linkToSend() !== undefined,
    setPromotionLink,

    async submitPromotion(): Promise<boolean> {
      const link = linkToSend()
      const submittedToday = videos.state.get().value?.submittedToday ?? 0
      if (!link || form.get().submitting || submittedToday >= DAILY_PROMO_LIMIT) return false
      form.patch({ submitting: true })
      try {
        await submit(link)
        setPromotionLink('')
        screenshot.set('')
        showSnack('提交成功，请等待审核', { icon: 'check_circle' })
        void videos.refresh()
        return true
      } catch (error) {
        tellFailure(error, '提交失败，请稍后重试', (text) =>
          showSnack(text, { seconds: 3, error: true, icon: 'error_outline' }),
        )
        return false
      } finally {
        form.patch({ submitting: false })
      }
    },
  }
}

export type Promotion = ReturnType<typeof createPromotion>
