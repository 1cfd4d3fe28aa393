/*
 * Draws the round picture of a conversation: a bell for system messages, otherwise the agent's
 * image or the first letter of its title.
 */
import { WhenSlow } from '@/shared/talk/WhenSlow'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { Spinner } from '@/ui/Spinner'
import { graphemes } from '@/ui/text/graphemes'
import styles from './ConversationAvatar.module.css'
import type { ConversationItem } from './conversation'

/**
 * Splitting by graphemes keeps an emoji made of several code points whole. An empty name gives
 * `?`.
 */
const LetterAvatar = ({ name }: { name: string }) => <span className={styles.letter}>{graphemes(name)[0] ?? '?'}</span>

/** Agents are always online, so all of them have the green dot. */
export function ConversationAvatar({ item }: { item: ConversationItem }) {
  if (item.kind === 'system')
    return (
      <span className={`${styles.avatar} ${styles.system}`}>
        <Icon name="notifications_active" size={22} />
      </span>
    )
  // Used in two cases: there is no image address, or the image fails to load. While it loads, a
  // spinner may appear instead.
  const letter = <LetterAvatar name={item.title} />
  return (
    <span className={styles.avatar}>
      {item.avatarUrl ? (
        <CachedImageView
          src={item.avatarUrl}
          variant="thumb"
          className={styles.picture}
          placeholder={
            <WhenSlow>
              <Spinner size={18} />
            </WhenSlow>
          }
          errorView={letter}
        />
      ) : (
        letter
      )}
      <i className={styles.online} />
    </span>
  )
}
