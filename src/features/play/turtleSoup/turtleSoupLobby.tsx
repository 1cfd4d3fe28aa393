/*
 * Sets up the lobby in which a paid game is prepared, on top of the shared `createPaidLobby`. The
 * callbacks tell it how to load the home data, what a game costs, what is missing and how to
 * start. A start goes through `choose`, which asks for a host and then for consent to the price;
 * its result is passed to `startTurtleSoup`, and `show` opens the game's page. The selected puzzle
 * is kept here and added to what the shared lobby returns.
 */
import { derivedHolder, stateHolder } from '@/core/holders'
import { type Page, router } from '@/core/router'
import { Icon } from '@/ui/Icon'
import { chooseFriend, confirmStart, createPaidLobby } from '../games'
import { fetchTurtleSoupHome, startTurtleSoup } from './api'
import { AMBER, GREEN, say } from './soupLook'
import type { TurtleSoupSession } from './turtleSoup'
import type { TurtleSoupFriend, TurtleSoupHome, TurtleSoupPuzzle } from './turtleSoupHome'
import styles from './turtleSoupLobby.module.css'

interface SoupChoice {
  /**
   * The friend whose `agentId` the game is started with.
   */
  readonly host: TurtleSoupFriend
  /**
   * Undefined when the home data holds no puzzle at all; the game is then started without a puzzle
   * key.
   */
  readonly puzzle: TurtleSoupPuzzle | undefined
}

/**
 * Asks in two steps and returns undefined if either is cancelled. The price is not shown until a
 * host is chosen.
 */
async function choose(
  { friends }: TurtleSoupHome,
  cost: number,
  puzzle: TurtleSoupPuzzle | undefined,
): Promise<SoupChoice | undefined> {
  const host = await chooseFriend({
    friends,
    title: '选择主持人',
    line: '仅展示已经建立连接的智能体好友',
    silent: '等待一场谜局',
    accent: GREEN,
    heightShare: 0.82,
    hasSearch: true,
    mark: ({ isOwnedByUser }) => isOwnedByUser && <Icon name="auto_awesome" size={15} color={AMBER} label="我创作的" />,
  })
  const isSure =
    host &&
    (await confirmStart({
      accent: AMBER,
      title: '确认开启这局海龟汤？',
      line: `${host.name} 将担任本局主持人`,
      friends: [host],
      children: puzzle && (
        <section className={styles.puzzle}>
          <strong>
            <Icon name="soup_kitchen" size={18} />
            <span>{puzzle.title}</span>
          </strong>
          <p>{puzzle.surface}</p>
        </section>
      ),
      price: `本次将扣除 ${cost} 能量`,
      note: '确认后立即结算；中途退出可继续，不会重复扣费。',
      payLabel: `确认支付 ${cost} 能量`,
    }))
  return isSure ? { host, puzzle } : undefined
}

export function createTurtleSoupLobby(page: Pick<Page, 'alive' | 'onClose'>) {
  // Holds the key and not the puzzle, so that after a reload the texts come from the new home
  // data.
  const chosenKey = stateHolder<string | undefined>(undefined)
  /** Returns the selected puzzle, or the first one if none is selected or the selected one no longer exists. */
  const findPuzzle = ({ puzzles }: TurtleSoupHome) => puzzles.find(({ key }) => key === chosenKey.get()) ?? puzzles[0]
  const lobby = createPaidLobby<TurtleSoupHome, SoupChoice, TurtleSoupSession>(page, {
    title: '海龟汤',
    load: fetchTurtleSoupHome,
    readCost: ({ standardCost }) => standardCost,
    findOpenId: ({ activeSession }) => activeSession?.id,
    listIds: ({ activeSession, recentSessions }) =>
      [...recentSessions, ...(activeSession ? [activeSession] : [])].map(({ id }) => id),
    findLack: ({ friends }) => (friends.length === 0 ? '先在微聊中添加一位智能体好友' : undefined),
    choose: (home, cost) => choose(home, cost, findPuzzle(home)),
    // A missing puzzle becomes an empty part: host `7` gives `7,last-ferry` with that puzzle and
    // `7,` without one.
    keyOf: ({ host, puzzle }) => [host.agentId, puzzle?.key].join(),
    start: ({ host, puzzle }, ticket) => startTurtleSoup(host.agentId, puzzle?.key, ticket),
    // the story is only typed out in a new game
    show: (sessionId, started) =>
      router.push('/simTurtleSoupGame', { sessionId, playIntro: started?.turns.length === 0 }),
    say,
  })
  return {
    ...lobby,
    puzzle: derivedHolder(() => {
      // Undefined until the home data has loaded. Afterwards it changes with the data and with the
      // selection.
      const { value } = lobby.home.state.get()
      return value && findPuzzle(value)
    }, [lobby.home.state, chosenKey]),
    pickPuzzle: (key: string) => chosenKey.set(key),
  }
}
