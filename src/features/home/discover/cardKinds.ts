/*
 * The look of each card type, shared by the filter chips and the cards, so both change together.
 */
import type { CardType } from '@/shared/records/kinds'
import type { CardPalette } from '@/ui/decorations/badges'
import type { IconName } from '@/ui/Icon'

interface CardKindLook extends CardPalette {
  readonly icon: IconName
  readonly ribbon: string
}

/**
 * The Record type demands an entry for each CardType, so a new type doesn't compile until it has
 * colors, an icon and a ribbon.
 */
export const cardKinds: Readonly<Record<CardType, CardKindLook>> = {
  GROUP: { light: '#e6eeff', mid: '#afc3f7', deep: '#6e86d4', icon: 'people_alt', ribbon: '多人互动' },
  GAME: { light: '#fcebc2', mid: '#e2bc78', deep: '#a8793b', icon: 'auto_awesome', ribbon: '玩法卡' },
  LIVE: { light: '#ffe1ec', mid: '#ff9ec2', deep: '#e23b78', icon: 'live_tv', ribbon: '直播间' },
}
