/*
 * Puts the page of a match together: the header, the opponents with the current trick, the user's
 * hand and the buttons. The loaded match may be ahead of what the user has seen, so
 * `readShownTable` combines it with `shownNo` into the state to display. The result panel is
 * handed to the table view, which shows it once that state has ended. Without a match, the page
 * shows either that it is gone or a waiting view.
 */
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import { isGone } from '@/core/refusals'
import { router, usePageHolder } from '@/core/router'
import { ActionButton, SecondaryButton } from '@/ui/buttons'
import { Painting } from '@/ui/painters/Painting'
import { confirmInDialog } from '@/ui/sheets'
import { EmptyStateView } from '@/ui/states'
import { GameHeaderButton, GamePage, GameWaitingView } from '../games'
import { ActionBar } from './ActionBar'
import { CardTablePainter } from './CardTablePainter'
import { createDdzSounds } from './ddzSounds'
import { HandView } from './HandView'
import styles from './LandlordTablePage.module.css'
import { TITLE } from './landlordLobby'
import { hasUserWon, type LandlordMatch } from './landlordMatch'
import { createLandlordTable, type LandlordTable } from './landlordTable'
import { readShownTable } from './shownTable'
import { TableView } from './TableView'

const leave = () => void router.back()

/**
 * The number of bombs is passed separately because it comes from the shown table. The count in
 * `match` may include a bomb that the user hasn't seen yet.
 */
const TableHeader = ({ match, bombCount }: { match: LandlordMatch; bombCount: number }) => (
  <header className={styles.header}>
    <GameHeaderButton size={38} icon="arrow_back_ios_new" label="返回" onTap={leave} />
    <h1>{TITLE}</h1>
    <span className={styles.tag}>对手由 AI 扮演</span>
    {bombCount > 0 && <span className={styles.pill}>炸 {bombCount}</span>}
    <span className={styles.pill}>底分 {match.baseScore}</span>
  </header>
)

function ResultPanel({ match, table }: { match: LandlordMatch; table: LandlordTable }) {
  const isBusy = useHolder(table.state).busy !== undefined
  const hasWon = hasUserWon(match)
  // The panel can take its numbers straight from the match, because it is visible only after the
  // last move has been shown. A missing score counts as 0. The heading tells who won, so a score
  // of -12 is printed as 12.
  const { settledScore = 0, isSpring, bombCount, sessionCost } = match
  // A new match costs energy, so nothing is sent before the user has confirmed it. While the table
  // is busy, the button shows that too.
  async function playAgain() {
    const isSure = await confirmInDialog({
      title: '再来一局',
      message: `将和刚才两位对手重新开局，消耗 ${sessionCost} 能量。`,
      yes: '开始',
      yesTestId: 'ddz-again-yes',
      careful: true,
    })
    if (isSure) await table.rematch()
  }
  return (
    <section className={styles.result} data-won={hasWon ? '' : undefined} data-testid="ddz-result">
      <h2>{hasWon ? '你赢了' : '你输了'}</h2>
      <p>
        {Math.abs(settledScore)} 分{isSpring && ' · 春天翻倍'}
        {bombCount > 0 && ` · 炸弹 ${bombCount} 次`}
      </p>
      <div>
        <ActionButton label="返回大厅" onTap={leave}>
          返回大厅
        </ActionButton>
        <ActionButton label="再来一局" busy={isBusy} testId="ddz-again" onTap={() => void playAgain()}>
          再来一局
        </ActionButton>
      </div>
    </section>
  )
}

function Table({ match, table }: { match: LandlordMatch; table: LandlordTable }) {
  // A change of `shownNo` is enough to render again, even if the match stays the same. The hand
  // below comes from the match itself, so it doesn't wait for the shown moves, while the bidding
  // state does.
  const shown = readShownTable(match, useHolder(table.shownNo))
  return (
    <>
      <TableHeader match={match} bombCount={shown.bombCount} />
      <TableView match={match} shown={shown} result={<ResultPanel match={match} table={table} />} />
      <footer className={styles.own}>
        <HandView cards={match.myHand} table={table} />
        <ActionBar match={match} isBidding={shown.isBidding} table={table} />
      </footer>
    </>
  )
}

export default function LandlordTablePage() {
  // The table and its sounds are created for the same page, and the table receives the sounds to
  // play them itself.
  const table = usePageHolder((page) => createLandlordTable(page, createDdzSounds(page)))
  const state = useHolder(table.state)
  // A loaded match takes precedence over an error, so the table stays visible as long as there is
  // a value. If the match is gone, there is only a way back, whereas loading and other errors lead
  // to the view that can retry.
  return (
    <GamePage accent="#ffc048" ground="#0a1912" testId="ddz-table">
      <Painting paint={CardTablePainter} inputs={undefined} className={styles.felt} />
      {state.value ? (
        <Table match={state.value} table={table} />
      ) : isGone(state.error) ? (
        <EmptyStateView icon="style" title={apiErrorTextOr(state.error, '没有进行中的牌局')}>
          <SecondaryButton label="返回" height={40} expand={false} onTap={leave} />
        </EmptyStateView>
      ) : (
        <GameWaitingView
          state={state}
          failedText="没有进行中的牌局"
          backLabel="返回"
          onRetry={() => void table.reload()}
        />
      )}
    </GamePage>
  )
}
