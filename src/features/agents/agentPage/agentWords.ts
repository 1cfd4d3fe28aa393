import type { CardType } from '@/shared/records/kinds'
import type { IconName } from '@/ui/Icon'

/** Writes a count as "999" or "1.5K". */
export const statCountText = (count: number): string => (count < 1000 ? String(count) : `${(count / 1000).toFixed(1)}K`)

const ENTRANCES: Record<CardType, { label: string; icon: IconName }> = {
  GAME: { label: '开始玩', icon: 'sports_esports' },
  GROUP: { label: '进入群聊', icon: 'groups' },
  LIVE: { label: '进入直播间', icon: 'live_tv' },
}

/** The label of the button that opens an agent. */
export const enterLabel = (cardType: CardType | undefined, fallback = '开始对话'): string =>
  cardType ? ENTRANCES[cardType].label : fallback

export const enterIcon = (cardType: CardType | undefined): IconName =>
  cardType ? ENTRANCES[cardType].icon : 'chat_bubble'
