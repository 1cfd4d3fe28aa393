/** The kinds of turns, with their names in requests (`wire`) and in saved lines (`source`). */
export const TURN_KINDS = {
  message: { wire: 'message', source: 'CHAT', sendsText: true },
  suggestion: { wire: 'suggestion', source: 'SUGGESTION', sendsText: true },
  continueStory: { wire: 'continue', source: 'CONTINUE', sendsText: false },
  twist: { wire: 'twist', source: 'TWIST', sendsText: false },
  finale: { wire: 'finale', source: 'FINALE', sendsText: false },
} as const

export type StoryTurnKind = keyof typeof TURN_KINDS

/** A card with which the user can change the plot. */
export interface TwistKind {
  readonly id: string
  readonly label: string
  readonly description: string
  readonly primary: string
  readonly secondary: string
}

export const TWIST_KINDS: readonly TwistKind[] = [
  {
    id: 'visitor',
    label: '意外来客',
    description: '一个意想不到的人突然出现，打乱了此刻的局面',
    primary: '#ffb36b',
    secondary: '#ff6f61',
  },
  {
    id: 'secret',
    label: '秘密曝光',
    description: '某个角色藏着的秘密被揭开了一角',
    primary: '#c79bff',
    secondary: '#7d56c9',
  },
  {
    id: 'crisis',
    label: '突发危机',
    description: '一场危机突然降临，所有人都得马上应对',
    primary: '#ff8a8a',
    secondary: '#d64564',
  },
  {
    id: 'weather',
    label: '天色骤变',
    description: '天气或周围的环境忽然剧烈变化',
    primary: '#8ecbff',
    secondary: '#4f7fd8',
  },
  {
    id: 'misunderstanding',
    label: '一场误会',
    description: '一句话或一个举动被误会了，气氛变得微妙',
    primary: '#ffc2d6',
    secondary: '#e0668a',
  },
  {
    id: 'clue',
    label: '神秘线索',
    description: '有人发现了一件引人深思的东西或线索',
    primary: '#9fe3c8',
    secondary: '#3f9a80',
  },
  {
    id: 'timeskip',
    label: '时光跳跃',
    description: '故事快进到一段时间之后，发生了些变化',
    primary: '#ffe29a',
    secondary: '#d69a45',
  },
  {
    id: 'confession',
    label: '心里话',
    description: '某个角色终于说出了一直藏在心里的话',
    primary: '#ffb3c9',
    secondary: '#c0588f',
  },
]

const TWIST_MARK = '【剧情转折·'

/** The text of a twist in the save. */
export const twistText = ({ label, description }: TwistKind): string => `${TWIST_MARK}${label}】${description}`

/** Returns the twist that a line contains, if it is a known one. */
export function findTwistKind(content: string): TwistKind | undefined {
  const end = content.indexOf('】')
  if (!content.startsWith(TWIST_MARK) || end < 0) return undefined
  const label = content.slice(TWIST_MARK.length, end)
  return TWIST_KINDS.find((kind) => kind.label === label)
}
