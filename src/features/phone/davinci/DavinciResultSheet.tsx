/*
 * Shows the closing sheet of a match and turns the tapped button into a yes or no. The match's
 * status picks title, accent and icon from a small table, while the match itself gives the round
 * count, the agent's name and, if there is one, a closing line. Each button closes the sheet with
 * its own answer.
 */
import { ActionButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { showGameSheet } from '../games'
import styles from './DavinciResultSheet.module.css'
import { type DavinciMatch, findClosingLine } from './davinciMatch'
import { AMBER, RED, TEAL } from './stageCards'

interface Outcome {
  readonly title: string
  readonly accent: string
  readonly icon: IconName
}

const LOST: Outcome = { title: '密码失守', accent: RED, icon: 'lock_open' }
const OUTCOMES: Readonly<Record<string, Outcome>> = {
  USER_WON: { title: '破译成功', accent: TEAL, icon: 'emoji_events' },
  USER_RESIGNED: { title: '密局中止', accent: AMBER, icon: 'flag' },
}

/** How a match ended. Answers whether the user wants to leave for the lobby; else they look at the tiles. */
export async function showDavinciResult(match: DavinciMatch): Promise<boolean> {
  // Just a win and a resignation have entries, so any other status gets the look of a loss.
  const { title, accent, icon } = OUTCOMES[match.status] ?? LOST
  const line = findClosingLine(match)
  const answer = await showGameSheet<boolean>(
    ({ close }) => (
      <div className={styles.body}>
        <span className={styles.icon}>
          <Icon name={icon} size={38} />
        </span>
        <h2>{title}</h2>
        <p>
          共进行 {match.roundNo} 轮 · {match.agentName}
        </p>
        {line && <blockquote>{line}</blockquote>}
        <div className={styles.buttons}>
          <ActionButton label="查看牌局" onTap={() => close(false)}>
            查看牌局
          </ActionButton>
          <ActionButton label="返回大厅" testId="davinci-leave" onTap={() => close(true)}>
            返回大厅
          </ActionButton>
        </div>
      </div>
    ),
    { accent, careful: true, testId: 'davinci-outcome' },
  )
  // An answer other than `true`, such as `undefined`, counts as staying with the tiles.
  return answer === true
}
