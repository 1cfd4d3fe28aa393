import { apiErrorTextOr } from '@/core/api'
import { asyncHolder, useFreshlyLoaded } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { Tappable } from '@/ui/buttons'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { Spinner } from '@/ui/Spinner'
import { graphemes } from '@/ui/text/graphemes'
import { fetchAgentCard } from '../api'
import styles from './AgentCardDetailPanel.module.css'
import {
  type AgentCardDetail,
  type CardCastMember,
  type CardGameConfig,
  describeEndings,
  describeProgress,
  describeRounds,
} from './agentCardDetail'

/** A part of the page of a group or game: its characters, its rules, and the user's last game. */
export function AgentCardDetailPanel({ agentId }: { agentId: string }) {
  const card = usePageHolder(() => asyncHolder(() => fetchAgentCard(agentId)))
  const { value, error } = useFreshlyLoaded(card)
  if (value) return <CardDetail card={value} />
  return (
    <section className={styles.panel}>
      {error ? (
        <Tappable className={styles.retry} onTap={() => void card.refresh()}>
          {apiErrorTextOr(error, '卡片内容加载失败')}，点这里重试
        </Tappable>
      ) : (
        <Spinner size={18} />
      )}
    </section>
  )
}

function CardDetail({ card }: { card: AgentCardDetail }) {
  const { cardType, playerRole, cast, game } = card
  const progress = describeProgress(card)
  return (
    <section className={styles.panel} data-testid="agent-card-detail">
      <h3 className={styles.headline}>
        {cardType === 'GAME'
          ? '玩法卡 · 每一回合做选择，数值随之变化，最后结算出结局'
          : `多人卡 · ${cast.length} 位角色和你在同一个场景里聊天`}
      </h3>
      {playerRole && <p className={styles.role}>你的身份：{playerRole}</p>}
      {cast.length > 0 && (
        <ul className={styles.cast}>
          {cast.map((member, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: ids may be repeated, and the order never changes
            <CastMember key={index} member={member} />
          ))}
        </ul>
      )}
      {game && <GameRules game={game} />}
      {progress && <p className={styles.progress}>{progress}</p>}
    </section>
  )
}

const CastMember = ({ member: { name, sex, avatarUrl, introduction } }: { member: CardCastMember }) => (
  <li className={styles.member}>
    <span className={styles.face}>
      {avatarUrl ? <CachedImageView src={avatarUrl} variant="thumb" /> : (graphemes(name)[0] ?? '?')}
    </span>
    <div>
      <b className={styles.name}>
        {name}
        {sex && ` · ${sex}`}
      </b>
      {introduction && <p className={styles.introduction}>{introduction}</p>}
    </div>
  </li>
)

const GameRules = ({ game }: { game: CardGameConfig }) => (
  <>
    <p className={styles.rules}>{describeRounds(game)}</p>
    <ul className={styles.stats}>
      {game.stats.map(({ name, initial, failAtMin }) => (
        <li key={name}>
          {name} {initial}
          {failAtMin && ' · 归零即失败'}
        </li>
      ))}
    </ul>
    <p className={styles.rules}>{describeEndings(game)}</p>
  </>
)
