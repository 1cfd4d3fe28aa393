import { FramedAvatar } from '@/shared/avatars/FramedAvatar'
import { steadyColor } from '@/ui/steadyColor'
import { graphemes } from '@/ui/text/graphemes'
import styles from './CommenterAvatar.module.css'
import type { CommentAuthor } from './comment'

const COLORS = ['#7c6cf0', '#34d399', '#ff6b8a', '#38bdf8', '#fbbf24', '#f472b6', '#6ee7b7', '#a78bfa']

/** Whether it is a URL or a path on the service. Anything else is a text. */
const isPicture = (avatar: string) => /^(https?:\/)?\//.test(avatar)

interface CommenterAvatarProps {
  author: Pick<CommentAuthor, 'avatarUrl' | 'displayName'> & Partial<CommentAuthor>
  size: number
}

/** Shows a letter for people without a picture. */
export function CommenterAvatar({ author, size }: CommenterAvatarProps) {
  const { avatarUrl, deleted } = author
  const [frameId, frameUrl] = deleted ? ['', ''] : [author.frameKey, author.frameUrl]
  if (isPicture(avatarUrl) || frameId || frameUrl)
    return <FramedAvatar src={avatarUrl} frameId={frameId} frameUrl={frameUrl} size={size} />
  const words = avatarUrl || author.displayName
  const look = { width: size, height: size, background: steadyColor(words, COLORS), fontSize: size * 0.38 }
  return (
    <span className={styles.letter} style={look}>
      {graphemes(words)[0] ?? '?'}
    </span>
  )
}
