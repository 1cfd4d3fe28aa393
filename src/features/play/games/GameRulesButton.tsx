/*
 * Opens the rules of the given game in a sheet; without a `size`, the header button's default
 * applies.
 */
import { GameHeaderButton } from './GameHeaderButton'
import { showGameRules } from './GameRulesSheet'
import type { GameKind } from './gameRules'

export const GameRulesButton = ({ kind, size }: { kind: GameKind; size?: number }) => (
  <GameHeaderButton size={size} icon="menu_book" label="玩法规则" onTap={() => void showGameRules(kind)} />
)
