/*
 * Shows the memos of a report side by side in columns of cards. layOutMemos reads the payload and
 * assigns each memo to a column, so this code only renders what it returns.
 */
import type { JsonObject } from '@/core/json'
import { Icon } from '@/ui/Icon'
import styles from './Memos.module.css'
import { layOutMemos, type Memo } from './memoColumns'
import { ReportEmpty, ReportSection } from './pieces'

const MemoCard = ({ memo }: { memo: Memo }) => {
  // A memo can have a body, a checklist, both or neither. Only a missing title gets a substitute
  // text.
  const { title, body, items, isPinned, time, paper } = memo
  return (
    <li className={styles.memo} data-paper={paper}>
      <h2>
        {isPinned && <Icon name="push_pin" size={14} label="置顶" />}
        {title || '无标题'}
      </h2>
      {body && <p className={styles.body}>{body}</p>}
      {items.map(({ text, isDone }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a report never changes, and its rows have no ids
        <p key={index} className={styles.item} data-done={isDone || undefined}>
          <Icon
            name={isDone ? 'check_box' : 'check_box_outline_blank'}
            size={16}
            label={isDone ? '已完成' : '未完成'}
          />
          <span>{text}</span>
        </p>
      ))}
      <time>{time}</time>
    </li>
  )
}

export function Memos({ payload }: { payload: JsonObject }) {
  const columns = layOutMemos(payload)
  // Checking the first column is enough only as long as layOutMemos never leaves it empty while
  // another has memos.
  if (columns[0].length === 0)
    return (
      <ReportSection>
        <ReportEmpty text="备忘录是空的" />
      </ReportSection>
    )
  // The keys know just two sides. A third column would also be called "right" and clash with the
  // second.
  return (
    <ReportSection>
      <div className={styles.columns}>
        {columns.map((memos, side) => (
          <ul key={side === 0 ? 'left' : 'right'}>
            {memos.map((memo, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a report never changes, and its rows have no ids
              <MemoCard key={index} memo={memo} />
            ))}
          </ul>
        ))}
      </div>
    </ReportSection>
  )
}
