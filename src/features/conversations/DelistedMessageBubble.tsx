import { memo } from 'react'
import { copyText } from '@/platform/clipboard'
import { haptic } from '@/platform/phone'
import { formatExportTime } from '@/shared/chatRecords'
import { showToast } from '@/ui/feedback'
import { Icon } from '@/ui/Icon'
import { markAiGenerated } from '@/ui/text/markAiGenerated'
import { useLongPress } from '@/ui/useLongPress'
import styles from './DelistedMessageBubble.module.css'
import type { ReaderMessage } from './delistedReader'

/** One old message with its speaker and time. Resting on it copies it. */
export const DelistedMessageBubble = memo(function DelistedMessageBubble(props: {
  message: ReaderMessage
  speaker: string
}) {
  const { message, speaker } = props
  const { id, from, text, createdAt, hasReset } = message
  const press = useLongPress(async () => {
    haptic()
    const isCopied = await copyText(from === 'agent' ? markAiGenerated(text) : text)
    showToast(isCopied ? '已复制' : '复制失败，请重试')
  })
  if (from === 'system')
    return (
      <p className={styles.system} data-testid={`delisted-msg-${id}`}>
        {text}
      </p>
    )
  return (
    <article className={styles.message} data-from={from} data-testid={`delisted-msg-${id}`}>
      <p className={styles.meta}>
        {[speaker, formatExportTime(createdAt)].filter(Boolean).join('  ')}
        {from === 'agent' && (
          <span className={styles.mark}>
            <Icon name="auto_awesome" size={10} />
            AI生成
          </span>
        )}
      </p>
      <p {...press} className={styles.bubble} data-reset={hasReset ? '' : undefined}>
        {text}
        {hasReset && '（已重置）'}
      </p>
    </article>
  )
})
