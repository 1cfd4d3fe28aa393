import { assetUrl } from '@/ui/assetUrl'
import styles from './OnboardingPageView.module.css'
import type { OnboardingPage } from './onboardingPages'

interface OnboardingPageViewProps {
  page: OnboardingPage
  index: number
  /** scroll position of the pager, in pages */
  position: number
  isCurrent: boolean
}

/** During a swipe, the picture moves more slowly than the page, and the text fades. */
export function OnboardingPageView({ page, index, position, isCurrent }: OnboardingPageViewProps) {
  const offset = Math.min(Math.max(position - index, -1), 1)
  const away = Math.abs(offset)
  return (
    <section className={styles.page} aria-hidden={!isCurrent}>
      <div className={styles.picture} style={{ transform: `translateX(${45 * offset}%) scale(${1 + 0.06 * away})` }}>
        <img src={assetUrl(page.picture)} alt="" />
      </div>
      <div className={styles.statusShade} />
      <div className={styles.text} style={{ opacity: 1 - away }}>
        <OnboardingCopy page={page} isEntering={isCurrent} />
      </div>
    </section>
  )
}

/** Three texts that appear one after the other whenever their page becomes the current one. */
const OnboardingCopy = ({ page, isEntering }: { page: OnboardingPage; isEntering: boolean }) => (
  <div className={styles.copy} data-entering={isEntering ? '' : undefined}>
    <p className={styles.label}>{page.label}</p>
    <h1 className={styles.title}>{page.title}</h1>
    <p className={styles.body}>{page.body}</p>
  </div>
)
