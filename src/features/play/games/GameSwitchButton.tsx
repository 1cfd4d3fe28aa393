import { useHolder } from '@/core/holders'
import type { IconName } from '@/ui/Icon'
import { GameHeaderButton } from './GameHeaderButton'
import type { GameSwitch } from './gameSwitch'

interface GameSwitchButtonProps {
  of: Pick<GameSwitch, 'isOn' | 'toggle'>
  what?: string
  /** the label's verb while it is off */
  turnOn?: string
  /** for on and off */
  icons?: readonly [IconName, IconName]
  size?: number
}

/** Turns a game's music or another sound on and off. */
export function GameSwitchButton(props: GameSwitchButtonProps) {
  const { of, what = '背景音乐', turnOn = '打开', icons = ['music_note', 'music_off'], size = 36 } = props
  const isOn = useHolder(of.isOn)
  return (
    <GameHeaderButton
      size={size}
      icon={icons[isOn ? 0 : 1]}
      label={`${isOn ? '关闭' : turnOn}${what}`}
      onTap={of.toggle}
    />
  )
}
