/*
 * Fills the middle of the board between steps with a progress ring and one sentence about the
 * turn. With 15 actions the ring is half full; beyond 30 the painter clamps it.
 */
import { Painting } from '@/ui/painters/Painting'
import { CodeProgressRingPainter } from './codePainters'
import { canUserGuess, type DavinciMatch, isActive, isUserDeciding } from './davinciMatch'
import styles from './TurnPanel.module.css'

/** After this number of actions, the progress ring is full. */
const LONG_MATCH = 30

/**
 * The first matching case wins, so the order matters: the texts about choosing a target are
 * reached only if the user may guess and isn't deciding whether to stop.
 */
function describeTurn(match: DavinciMatch, hasTarget: boolean, isBusy: boolean): string {
  if (isBusy) return match.currentTurn === 'AGENT' ? '对方正在推演，留意每一次落牌' : '正在核验这一步的结果'
  if (!isActive(match)) return '对局已结束'
  if (!canUserGuess(match)) return '对方正在推理你的牌序'
  if (isUserDeciding(match)) return '命中后可继续追击，也可以收手'
  return hasTarget ? '已锁定目标，选择数字' : '选择一张暗牌开始推理'
}

interface TurnPanelProps {
  match: DavinciMatch
  hasTarget: boolean
  isBusy: boolean
}

export const TurnPanel = ({ match, hasTarget, isBusy }: TurnPanelProps) => (
  <div className={styles.panel}>
    <span>
      <Painting paint={CodeProgressRingPainter} inputs={match.actions.length / LONG_MATCH} />
    </span>
    <p role="status" data-testid="davinci-turn">
      {describeTurn(match, hasTarget, isBusy)}
    </p>
  </div>
)
