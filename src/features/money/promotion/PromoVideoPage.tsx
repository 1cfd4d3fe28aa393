/*
 * Draws the page on which users submit promotion videos and follow their review. One promotion
 * object is shared by the whole page: the list of videos decides what is drawn, and the form works
 * on the same object. After a submission that list is refreshed, which updates the quota, the
 * form's lock and the records together.
 */
import { apiErrorTextOr } from '@/core/api'
import { useLoaded } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { Icon } from '@/ui/Icon'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { LoadErrorView, LoadingView } from '@/ui/states'
import { DAILY_PROMO_LIMIT } from './api'
import { PromotionForm } from './PromotionForm'
import { PromotionGuideCard } from './PromotionGuideCard'
import { PromoVideoList } from './PromoVideoList'
import styles from './PromoVideoPage.module.css'
import { createPromotion } from './promotion'

export default function PromoVideoPage() {
  // The page is passed on because the promotion ties its listener for the app's return to the
  // page's closing.
  const promotion = usePageHolder((page) => createPromotion(page))
  const { value, loading, error } = useLoaded(promotion.videos)
  const reload = () => void promotion.videos.refresh()
  // Asks for the value first, so loading and error views appear only while there is nothing to
  // show. If a later refresh fails, the old records and the half-filled form stay, with a banner
  // above them.
  const draw = () => {
    if (!value)
      return loading ? (
        <LoadingView label="加载中..." />
      ) : (
        <LoadErrorView message={apiErrorTextOr(error, '请稍后重试')} onRetry={reload} />
      )
    const { records, submittedToday } = value
    return (
      <div className={styles.page}>
        <p className={styles.lead}>上传推广视频，通过审核即可获得奖励</p>
        {Boolean(error) && <RefreshFailedBanner onRetry={reload} />}
        <PromotionGuideCard />
        <PromoQuotaCard submittedToday={submittedToday} />
        <PromotionForm promotion={promotion} canSubmit={submittedToday < DAILY_PROMO_LIMIT} />
        <PromoVideoList records={records} />
      </div>
    )
  }
  // The frame surrounds all three views, so the title and the refresh are there even when the
  // first load failed.
  return (
    <PageFrame title="🎬 推广视频上传" onRefresh={promotion.videos.refresh}>
      {draw()}
    </PageFrame>
  )
}

function PromoQuotaCard({ submittedToday }: { submittedToday: number }) {
  // With a limit of 2, one submission leaves 1. The checks below use `left > 0`, so a count above
  // the limit, such as 3 with -1 left, also reads as used up.
  const left = DAILY_PROMO_LIMIT - submittedToday
  return (
    <section className={styles.quota} data-used={left > 0 ? undefined : ''}>
      <Icon name={left > 0 ? 'how_to_vote' : 'block'} size={20} />
      <span>{left > 0 ? `今日剩余提交次数：${left} 次` : '今日提交次数已用完，请明天再来'}</span>
      <b>
        {submittedToday}/{DAILY_PROMO_LIMIT}
      </b>
    </section>
  )
}
