import { onAppLifecycle } from '@/core/appLife'
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { createRepeatable } from '@/shared/outbox'
import { createPictureField, type PictureFieldOptions } from '@/shared/pictureField'
import { showSnack, tellFailure } from '@/ui/feedback'
import { DAILY_PROMO_LIMIT, fetchPromoVideos, type PromoVideoSummary, submitPromoVideo } from './api'
import { normalizePromotionLink } from './promotionLink'

interface PromotionForm {
  /** As it was typed or pasted. */
  readonly linkText: string
  readonly submitting: boolean
}

/** The form for a promotion video, and what became of earlier ones. */
export function createPromotion(page: Pick<Page, 'alive' | 'onClose'>, tools: PictureFieldOptions['tools'] = {}) {
  const videos = asyncHolder(fetchPromoVideos)
  // a review takes hours, and tomorrow there are new tries
  page.onClose(onAppLifecycle((life) => life === 'resumed' && void videos.renewQuietly()))
  const form = stateHolder<PromotionForm>({ linkText: '', submitting: false })
  const screenshot = createPictureField(page, {
    crop: { title: '', ratios: [1] },
    pick: { maxWidth: 1920, maxHeight: 1920, quality: 85 },
    uploadLater: true,
    pickFailure: '无法访问相册，请检查权限设置',
    // reviewers want to see all of it
    tools: { cropImage: async (picture) => picture as File, ...tools },
  })

  const linkToSend = () => (screenshot.state.get().shown ? normalizePromotionLink(form.get().linkText) : undefined)

  /** The same twice would use up today's second try. */
  const submissions = createRepeatable<unknown>()
  async function submit(link: string) {
    const picture = await screenshot.settle()
    const countIn = ({ records }: PromoVideoSummary) => records.filter(({ videoUrl }) => videoUrl === link).length
    // the same link may have been turned down before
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
    setPromotionLink: (linkText: string) => form.patch({ linkText }),

    async submitPromotion(): Promise<boolean> {
      const link = linkToSend()
      const submittedToday = videos.state.get().value?.submittedToday ?? 0
      if (!link || form.get().submitting || submittedToday >= DAILY_PROMO_LIMIT) return false
      form.patch({ submitting: true })
      try {
        await submit(link)
        form.patch({ linkText: '' })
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
