import { apiErrorTextOr, failureKindOf } from '@/core/api'
import { useHolder, useLoaded } from '@/core/holders'
import { router, usePage, usePageHolder } from '@/core/router'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView, LoadErrorView } from '@/ui/states'
import { askAppealReason } from './AppealSheet'
import { InfoBox, ReviewRecordCard } from './ReviewRecordCard'
import styles from './ReviewResultsPage.module.css'
import type { ReviewRecord } from './reviewRecords'
import { createReviewResults } from './reviewResults'

/** The review type of the messenger's agents, which have their own form. */
const MICRO_CHAT = 2

const LOAD_FAILURES: Partial<Record<string, string>> = {
  connection: '网络连接异常，请检查网络后重试',
  timeout: '请求超时，请稍后重试',
}

const loadFailureText = (error: unknown) =>
  LOAD_FAILURES[String(failureKindOf(error))] ?? apiErrorTextOr(error, '请稍后重试')

export default function ReviewResultsPage({ agentId, reviewType }: { agentId: string; reviewType: number }) {
  const page = usePage()
  const results = usePageHolder(() => createReviewResults(agentId))
  const { value: records, error } = useLoaded(results.records)
  const isSubmitting = useHolder(results.submitting)

  const edit = async () => {
    const isSaved = await (reviewType === MICRO_CHAT
      ? router.push('/dezIVEdit', agentId)
      : router.push('/editAgent', agentId))
    if (isSaved === true) page.close(true)
  }
  const appeal = async () => {
    const reason = await askAppealReason(agentId)
    if (reason && (await results.appeal(reason))) page.close(true)
  }
  return (
    <PageFrame
      title="审核结果"
      onRefresh={results.records.refresh}
      footer={
        records && (
          <div className={styles.bar}>
            <SecondaryButton
              label="修改智能体"
              icon="edit"
              height={50}
              onTap={isSubmitting ? undefined : () => void edit()}
            />
            <PrimaryButton
              label="申请人工复审"
              icon="verified"
              height={50}
              busy={isSubmitting}
              busyLabel="提交中"
              onTap={() => void appeal()}
            />
          </div>
        )
      }
    >
      {records ? (
        <div className={styles.list}>
          {Boolean(error) && <RefreshFailedBanner onRetry={() => void results.records.refresh()} />}
          <ReviewRecordList records={records} />
        </div>
      ) : error ? (
        <LoadErrorView message={loadFailureText(error)} onRetry={() => void results.records.refresh()} />
      ) : (
        <ReviewSkeleton />
      )}
    </PageFrame>
  )
}

const NEXT_STEPS =
  '· 按原因修改后重新提交：会再次自动审核，通常几分钟内出结果。\n· 认为判断有误：点「申请人工复审」，由审核员人工查看当前内容，处理时间会长一些。'

const ReviewRecordList = ({ records }: { records: readonly ReviewRecord[] }) => (
  <>
    <header className={styles.header}>
      <h2>审核未通过记录</h2>
      <p>{records.length > 1 ? `共 ${records.length} 条不通过记录，最新原因已置顶` : '以下是本次审核未通过原因'}</p>
    </header>
    <InfoBox icon="lightbulb_outlined" title="接下来可以怎么做" body={NEXT_STEPS} />
    {records.length === 0 && (
      <EmptyStateView
        compact
        icon="inbox_outlined"
        title="暂无审核记录"
        message="当前没有返回具体的不通过原因，请稍后刷新或联系审核方。"
      />
    )}
    <ol>
      {records.map((record, place) => (
        <ReviewRecordCard key={record.id} record={record} isLatest={place === 0} />
      ))}
    </ol>
  </>
)

const ReviewSkeleton = () => (
  <div className={styles.list} role="progressbar" aria-label="加载中">
    <SkeletonBox height={172} cornerRadius={28} />
    <SkeletonBox height={218} cornerRadius={24} />
    <SkeletonBox height={218} cornerRadius={24} />
  </div>
)
