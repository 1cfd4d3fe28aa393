import { useLoaded } from '@/core/holders'
import type { ConversationHeader } from '@/shared/microChat/header/conversationHeader'
import type { RomanceRelation } from '@/shared/microChat/records/romance'
import { userProfile } from '@/shared/people/userProfile'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { graphemes } from '@/ui/text/graphemes'
import { formatDate } from '@/ui/text/times'
import { countDaysTogether, findNextAnniversary } from '../coupleDays'
import styles from './CoupleHeroCard.module.css'
import look from './card.module.css'

function CoupleAvatar({ src = '', name }: { src: string | undefined; name: string }) {
  const letter = <span className={styles.letter}>{graphemes(name)[0] ?? '?'}</span>
  return (
    <span className={styles.avatar}>
      <CachedImageView src={src} variant="thumb" placeholder={letter} errorView={letter} />
    </span>
  )
}

interface CoupleHeroCardProps {
  /** Its avatars are shown if there are no couple avatars. */
  couple: ConversationHeader
  relation: RomanceRelation
}

export function CoupleHeroCard({ couple, relation }: CoupleHeroCardProps) {
  const { agentName, agentAvatar, userAvatar } = couple
  const { establishedAt, userAvatarUrl, agentAvatarUrl } = relation
  const accountAvatar = useLoaded(userProfile).value?.avatarUrl
  const days = establishedAt && countDaysTogether(establishedAt)
  const anniversary = days === undefined ? undefined : findNextAnniversary(days)
  return (
    <section className={`${look.card} ${look.rosy} ${styles.hero}`}>
      <div className={styles.pair}>
        <CoupleAvatar src={userAvatarUrl ?? (userAvatar || accountAvatar)} name="我" />
        <Icon name="favorite" size={28} className={styles.heart} />
        <CoupleAvatar src={agentAvatarUrl ?? agentAvatar} name={agentName} />
      </div>
      <strong className={styles.names}>我 × {agentName}</strong>
      {anniversary && (
        <>
          <b className={styles.days}>在一起第 {days} 天</b>
          <span>
            距离 {anniversary.day} 天纪念日还有 {anniversary.daysLeft} 天
          </span>
        </>
      )}
      <span>{establishedAt ? `缔结于 ${formatDate(establishedAt, '.')}` : '关系已经建立'}</span>
    </section>
  )
}
