import { IconButton, PrimaryButton } from '@/ui/buttons'
import { FormTag } from '@/ui/form/FormTag'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { Spinner } from '@/ui/Spinner'
import { graphemes } from '@/ui/text/graphemes'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'
import styles from './DraftBoxPage.module.css'
import { type DraftSummary, formatDraftEditTime, missingDraftItems } from './draftSummary'

interface DraftCardProps {
  draft: DraftSummary
  isBusy: boolean
  onOpen: () => void
  onDelete: () => void
}

/** A draft, with what is still missing. */
export function DraftCard({ draft, isBusy, onOpen, onDelete }: DraftCardProps) {
  const { draftId, name, introduction, updatedAt, forceTokenBilling, left } = draft
  const missing = missingDraftItems(draft)
  return (
    <li className={styles.card} data-busy={isBusy} data-testid={`draft-${draftId}`}>
      <button
        type="button"
        className={styles.open}
        aria-label={`继续编辑 ${name || '未命名智能体'}`}
        disabled={isBusy}
        onClick={onOpen}
      />
      <DraftThumbnail draft={draft} />
      <div className={styles.words}>
        <h2 data-empty={name === ''}>{name || '未命名智能体'}</h2>
        <small>{formatDraftEditTime(updatedAt)}</small>
        <p data-empty={introduction === ''}>{stripHtmlMarkup(introduction) || '还没写简介'}</p>
        <div className={styles.progress}>
          {left ? (
            <span>{left.sent ? '智能体已创建，后来写的还没保存' : '草稿已不在，这些只在本机上'}</span>
          ) : (
            <>
              {[0, 1, 2].map((bar) => (
                <i key={bar} data-filled={bar < 3 - missing.length} />
              ))}
              <span data-done={missing.length === 0}>
                {missing.length > 0 ? `还差${missing.join('、')}` : '基本信息已填好'}
              </span>
            </>
          )}
          {forceTokenBilling && <FormTag text="按 token" />}
        </div>
        <div className={styles.actions}>
          <PrimaryButton label="继续编辑" height={34} glow={false} onTap={isBusy ? undefined : onOpen} />
          {isBusy ? (
            <span className={styles.busy} data-testid={`draft-busy-${draftId}`}>
              <Spinner size={16} />
            </span>
          ) : (
            <IconButton
              icon="delete_outline"
              size={20}
              label="删除草稿"
              onTap={onDelete}
              testId={`draft-delete-${draftId}`}
            />
          )}
        </div>
      </div>
    </li>
  )
}

function DraftThumbnail({ draft: { avatarUrl, name } }: { draft: DraftSummary }) {
  const nothing = (
    <span className={styles.noPicture}>
      <b>{graphemes(name)[0] ?? '?'}</b>
      没有形象
    </span>
  )
  return (
    <span className={styles.picture}>
      {avatarUrl ? <CachedImageView src={avatarUrl} variant="medium" errorView={nothing} /> : nothing}
    </span>
  )
}
