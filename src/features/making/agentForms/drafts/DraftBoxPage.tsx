import { apiErrorTextOr } from '@/core/api'
import { useHolder, useLoaded } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { PrimaryButton, TextButton } from '@/ui/buttons'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView, LoadErrorView } from '@/ui/states'
import styles from './DraftBoxPage.module.css'
import { DraftCard } from './DraftCard'
import { createDraftBox, type DraftBox } from './draftBox'

export default function DraftBoxPage() {
  const box = usePageHolder((page) => createDraftBox(page))
  const { value: drafts, error } = useLoaded(box.drafts)
  const count = drafts?.length ?? 0
  return (
    <PageFrame
      title="草稿箱"
      subtitle={count > 0 ? `${count} 个没写完的智能体` : '没写完的智能体会自动存在这里'}
      actions={<TextButton label="新建" onTap={() => void box.startNew()} />}
      onRefresh={box.drafts.refresh}
      testId="draft-box"
    >
      {drafts ? (
        <>
          {Boolean(error) && <RefreshFailedBanner onRetry={() => void box.drafts.refresh()} />}
          <Drafts box={box} />
        </>
      ) : error ? (
        <LoadErrorView
          title="草稿加载失败"
          message={apiErrorTextOr(error, '请稍后重试')}
          retryLabel="重试"
          onRetry={() => void box.drafts.refresh()}
        />
      ) : (
        <div className={styles.list}>
          {[0, 1, 2, 3].map((place) => (
            <div key={place} className={styles.skeleton} />
          ))}
        </div>
      )}
    </PageFrame>
  )
}

function Drafts({ box }: { box: DraftBox }) {
  const { value: drafts = [] } = useHolder(box.drafts.state)
  const busy = useHolder(box.busy)
  if (drafts.length === 0)
    return (
      <EmptyStateView
        icon="drafts"
        title="没有草稿"
        message="创建智能体时中途退出，内容会自动存成草稿，下次从这里接着写"
      >
        <PrimaryButton label="创建智能体" onTap={() => void box.startNew()} />
      </EmptyStateView>
    )
  return (
    <ul className={styles.list}>
      {drafts.map((draft) => (
        <DraftCard
          key={draft.draftId}
          draft={draft}
          isBusy={busy.has(draft.draftId)}
          onOpen={() => void box.open(draft)}
          onDelete={() => void box.remove(draft)}
        />
      ))}
    </ul>
  )
}
