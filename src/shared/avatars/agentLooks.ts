import type { IconName } from '@/ui/Icon'

/** How an agent without a picture is shown. */
export interface AgentLook {
  readonly color: string
  /** Without an icon, the first letter of the name is shown. */
  readonly icon?: IconName
}

/** For chats, contacts and groups of the messenger. */
export const MESSENGER_LOOKS: readonly AgentLook[] = [
  { color: '#ff8a65', icon: 'local_florist' },
  { color: '#a78bfa', icon: 'edit_note' },
  { color: '#60a5fa', icon: 'nights_stay' },
  { color: '#34d399', icon: 'bedtime' },
  { color: '#4f8cff', icon: 'psychology' },
  { color: '#64748b', icon: 'auto_stories' },
  { color: '#fbbf24', icon: 'smart_toy' },
  { color: '#ec4899', icon: 'favorite' },
]

/** For the list where users manage their own agents. It has a darker yellow. */
export const MANAGED_LOOKS: readonly AgentLook[] = MESSENGER_LOOKS.map((look) =>
  look.color === '#fbbf24' ? { ...look, color: '#f59e0b' } : look,
)

const withLetters = (colors: string): readonly AgentLook[] => colors.split(' ').map((color) => ({ color }))

/** For the members in a group's settings. */
export const MEMBER_LOOKS = withLetters('#07c160 #ff8a65 #a78bfa #34d399 #fbbf24 #4f8cff')

/** For the messenger's list of conversations. */
export const CONVERSATION_LOOKS = withLetters('#ff8a65 #07c160 #60a5fa #fbbf24 #a78bfa #34d399 #4f8cff #f87171 #fb7185')

/** A gradient of the color towards the lower right. `from` and `to` are its opacity in percent. */
export function slopeOf(color: string, from: number, to: number): string {
  const fade = (share: number) => `color-mix(in srgb, ${color} ${share}%, transparent)`
  return `linear-gradient(135deg, ${fade(from)}, ${fade(to)})`
}

/** Returns the same look for the same name, and the first one for an empty name. */
export function lookOf(name: string, looks: readonly AgentLook[]): AgentLook {
  let sum = 0
  for (let at = 0; at < name.length; at++) sum += name.charCodeAt(at)
  return looks[sum % looks.length] as AgentLook
}
