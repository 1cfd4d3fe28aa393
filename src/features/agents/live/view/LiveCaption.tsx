import { useEffect, useState } from 'react'
import { useHolder } from '@/core/holders'
import { AvatarPicture } from '@/shared/avatars/FramedAvatar'
import { useLongPress } from '@/ui/useLongPress'
import { type Caption, LETTER_MS } from '../room/captions'
import type { LiveRoom } from '../room/liveRoom'
import { reportSentence } from '../sheets/reportLive'
import styles from './LiveCaption.module.css'

/** The sentence that the streamer is saying. */
export function LiveCaption({ room }: { room: LiveRoom }) {
  const caption = useHolder(room.captions)
  const press = useLongPress(() => {
    if (caption) void reportSentence(room, caption.reply.content)
  })
  if (!caption) return null
  const { senderName, senderAvatar } = caption.reply
  return (
    <section
      key={caption.startedAt}
      className={styles.caption}
      data-leaving={caption.isLeaving ? '' : undefined}
      data-testid="live-caption"
      {...press}
    >
      <header>
        {senderAvatar && <AvatarPicture src={senderAvatar} diameter={24} />}
        <span>{senderName} 正在说</span>
      </header>
      <TypedText caption={caption} />
    </section>
  )
}

const countTyped = ({ letters, startedAt }: Caption) =>
  Math.min(letters.length, Math.max(0, Math.floor((performance.now() - startedAt) / LETTER_MS)))

/** The remaining text already takes up its space, so that the card doesn't grow while the user reads. */
function TypedText({ caption }: { caption: Caption }) {
  const { letters } = caption
  const [count, setCount] = useState(() => countTyped(caption))
  const isDone = count >= letters.length
  useEffect(() => {
    if (isDone) return
    const timer = setInterval(() => setCount(countTyped(caption)), LETTER_MS)
    return () => clearInterval(timer)
  }, [caption, isDone])
  return (
    <p>
      {letters.slice(0, count).join('')}
      {!isDone && <span className={styles.rest}>{letters.slice(count).join('')}</span>}
    </p>
  )
}
