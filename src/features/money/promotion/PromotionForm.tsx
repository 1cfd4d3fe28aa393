/*
 * Lets the user enter a video link, attach a screenshot and submit both. Link and screenshot live
 * in the promotion, not in this component, which redraws when either holder changes and sends each
 * edit back to it. The link is checked on each drawing, while uploading and sending are left to
 * `submitPromotion`.
 */
import { useHolder } from '@/core/holders'
import { GradientActionButton, IconButton } from '@/ui/buttons'
import { TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { SectionHeading } from '@/ui/SectionHeading'
import styles from './PromotionForm.module.css'
import type { Promotion } from './promotion'
import { promotionLinkError } from './promotionLink'
import { askScreenshotSource } from './sourceSheet'

/**
 * `canSubmit` is false once the day's tries are used up. The form then stays visible but locked,
 * and its button says why.
 */
export function PromotionForm({ promotion, canSubmit }: { promotion: Promotion; canSubmit: boolean }) {
  const { linkText, submitting } = useHolder(promotion.form)
  const { shown } = useHolder(promotion.screenshot.state)
  // Also locked while a submission runs, since a successful one empties the form and would wipe
  // out anything entered meanwhile.
  const isOpen = canSubmit && !submitting
  // Undefined for an empty field, so a form that nobody has touched shows the neutral hint instead
  // of an error.
  const error = promotionLinkError(linkText)

  // Cancelling the sheet gives no source, and the screenshot chosen before stays.
  async function pick() {
    const source = await askScreenshotSource()
    if (source) await promotion.screenshot.choose(source)
  }
  // `isReady` is a plain call that doesn't cause a redraw by itself. The button is still up to
  // date because the two things it depends on, the link and the shown screenshot, are both watched
  // above. The clear button goes through `setPromotionLink` so that the kept copy of the link is
  // dropped too.
  return (
    <section className={styles.card}>
      <SectionHeading title="提交推广" />
      <p className={styles.label}>抖音视频链接</p>
      <div className={styles.field} data-error={error ? '' : undefined}>
        <Icon name="link" size={20} color="var(--text-dim)" />
        <TextInput
          value={linkText}
          onChange={promotion.setPromotionLink}
          hint="粘贴抖音视频链接或分享文案"
          label="抖音视频链接"
          type="url"
          disabled={!isOpen}
          invalid={error !== undefined}
          testId="promotion-link"
        />
        {linkText && isOpen && (
          <IconButton icon="close" size={18} label="清空" onTap={() => promotion.setPromotionLink('')} />
        )}
      </div>
      <p className={styles.hint} data-error={error ? '' : undefined}>
        {error ?? '仅支持抖音，主页或搜索页链接无法提交'}
      </p>
      <p className={styles.label}>主页截图</p>
      <div className={styles.screenshot} data-chosen={shown ? '' : undefined}>
        <button type="button" disabled={!isOpen} data-testid="promotion-screenshot" onClick={() => void pick()}>
          {shown ? (
            <img src={shown} alt="主页截图" />
          ) : (
            <>
              <span>
                <Icon name="add_photo_alternate" size={24} />
              </span>
              点击上传主页截图
              <small>支持 JPG、PNG 格式</small>
            </>
          )}
        </button>
        {shown && isOpen && (
          <button
            type="button"
            className={styles.remove}
            aria-label="移除截图"
            onClick={() => promotion.screenshot.set('')}
          >
            <Icon name="close" size={17} />
          </button>
        )}
      </div>
      <GradientActionButton
        label={canSubmit ? '提交审核' : '今日次数已用完'}
        icon={canSubmit ? 'send' : 'block'}
        busy={submitting}
        testId="promotion-submit"
        onTap={isOpen && promotion.isReady() ? () => void promotion.submitPromotion() : undefined}
      />
    </section>
  )
}
