import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { tellEnergyShortage } from '@/shared/energyShortage'
import { followRecord } from '@/shared/followRecord'
import { changeSurely, setSurely } from '@/shared/outbox'
import { showGameNotice, tellFailure } from '@/ui/feedback'
import { askInGame, createGameMoves } from '../games'
import * as api from './api'
import { followBoard } from './followBoard'
import { findOpenMatch } from './gomokuHome'
import { BOARD_LINES, type GomokuMatch, isOlder } from './gomokuMatch'
import type { GomokuSounds } from './gomokuSounds'
import { keepHint } from './knownHint'
import { createMatchTalk } from './matchTalk'
import { isTurn } from './shownBoard'
import { followSpeech } from './speech'

export const GOMOKU_ACCENT = '#e8c88a'
/** How often the match is loaded while the agent is answering or writing, in milliseconds. */
const LOOK_EVERY = 1200

const askToPay = (title: string, what: string) =>
  askInGame({
    accent: GOMOKU_ACCENT,
    title,
    text: `本局的免费${what}已经用掉了，这次要消耗 100 能量。`,
    confirmLabel: `花 100 能量${what}`,
  })

/** A match while it is being played. The service moves for the agent and decides who has won. */
export function createGomokuPlay(
  page: Pick<Page, 'alive' | 'onClose'>,
  matchId: string,
  { playStone, music }: Pick<GomokuSounds, 'playStone' | 'music'>,
) {
  const match = followRecord<GomokuMatch>(page, {
    async load(shown) {
      const id = shown?.id ?? matchId
      if (!id) throw new Error('缺少棋局编号')
      const now = await api.fetchGomokuMatch(id)
      if (now.id !== id) throw new Error('the answer is about another match')
      return now
    },
    nextLook: ({ status, isAgentWriting }) => (status === 'INVITED' || isAgentWriting ? LOOK_EVERY : undefined),
    isOlder,
  })
  const board = followBoard(page, match.state, playStone)
  const hints = keepHint(match.state)
  const speech = followSpeech(page, match.state)

  function tellProblem(error: unknown, fallback: string) {
    if (!tellEnergyShortage(error, page)) tellFailure(error, fallback, (text) => showGameNotice(text, 'error'))
  }
  const { readGame, move, isUnanswered } = createGameMoves(match, {
    // after any move or undo, the same action counts as a new one
    stampOf: ({ moveCount, undoCount }) => `${moveCount} ${undoCount}`,
    tellProblem,
  })
  const talk = createMatchTalk(match, tellProblem)

  const isActive = ({ status }: GomokuMatch) => status === 'ACTIVE'
  const isUsersTurn = () => isTurn(board.state.get())

  async function requestHint(before: GomokuMatch): Promise<api.GomokuHint | undefined> {
    const isFree = before.hintCount === 0 || (await isUnanswered(before, 'hint'))
    if (!isFree && !(await askToPay('再要一个提示？', '提示'))) return undefined
    let hint: api.GomokuHint | undefined
    const now = await move(before, {
      name: 'hint',
      failure: '这次没有想到好的落点',
      async send(id) {
        // the match only contains the number of hints. The hint itself is only returned by a repeat of the same request
        hint = await setSurely(() => api.requestGomokuHint(before.id, id))
        hints.keep(before, hint)
        const shown = match.state.get().value ?? before
        // count the hint at once, because the next one costs energy, and the user must be asked first
        return { ...shown, hintCount: hint.hintCount ?? shown.hintCount + 1 }
      },
      isDone: ({ hintCount }) => hintCount > before.hintCount,
    })
    if (now && !hint) showGameNotice('提示在路上丢失了，再点一次会送来，不会重复扣费', 'warning')
    return now && hint
  }

  board.isOver.watch((isOver) => {
    music.setWanted(!isOver)
    const { value } = match.state.get()
    if (isOver && value) talk.draftOf(value.id).set('')
    // a moment after the last stone
    if (isOver) setTimeout(() => page.alive && haptic(value?.status === 'USER_WON' ? 'heavy' : 'medium'), 180)
  })
  void match.refresh()
  return {
    state: match.state,
    reload: match.refresh,
    board: board.state,
    hiddenCell: board.hiddenCell,
    isOver: board.isOver,
    speech,
    pick: board.pick,
    cancelChoice: board.cancelChoice,
    /** The hint for the current board. The user can see it again for free. */
    knownHint: hints.known,
    talk,

    async play() {
      const before = await readGame(isUsersTurn)
      const { cell } = board.state.get()
      if (!before || cell === undefined || before.board[cell] !== 0) return
      haptic('medium')
      // don't wait for the service to play the sound
      playStone()
      const [row, column] = [Math.floor(cell / BOARD_LINES), cell % BOARD_LINES]
      const played = await move(before, {
        name: 'move',
        detail: cell,
        failure: '这一手没有落下，请再试一次',
        send: (id) => api.sendGomokuMove(before.id, row, column, id),
        isDone: (now) => now.moveCount > before.moveCount && now.board[cell] === before.userStone,
      })
      if (!played) board.dropChoice()
    },

    async askForHint() {
      const before = await readGame(isUsersTurn)
      const hint = before && ((await hints.find()) ?? (await requestHint(before)))
      if (!hint) return
      board.showHint(hint.cell)
      showGameNotice(hint.message)
    },

    async undo() {
      const before = await readGame(isActive)
      if (!before) return
      // if the agent has begun, there is a stone on the board, but not one of the user's
      if (!before.board.includes(before.userStone)) return showGameNotice('还没有可以悔的棋')
      if (before.undoCount > 0 && !(await askToPay('再悔一手？', '悔棋'))) return
      const undone = await move(before, {
        name: 'undo',
        failure: '这一手没能收回来',
        send: (id) => api.undoGomokuMove(before.id, id),
        isDone: (now) => now.undoCount > before.undoCount,
      })
      if (!undone) return
      board.dropChoice()
      haptic('selection')
    },

    async resign() {
      const before = await readGame(isActive)
      const isSure =
        before &&
        (await askInGame({
          accent: GOMOKU_ACCENT,
          title: '结束这局棋？',
          text: '认输后棋局会被记录，之后仍然可以再来一局。',
          confirmLabel: '认输',
          isDangerous: true,
        }))
      if (isSure)
        await move(before, {
          name: 'resign',
          failure: '暂时无法结束棋局',
          send: () => api.resignGomokuMatch(before.id),
          isDone: ({ status }) => status === 'USER_RESIGNED',
        })
    },

    /** The page then shows the new match. */
    async playAgain() {
      const before = await readGame(board.isOver.get)
      if (!before) return
      await move(before, {
        name: 'rematch',
        failure: '暂时无法开启下一局',
        send: () =>
          changeSurely(
            () => api.requestGomokuRematch(before.id),
            async () => {
              const open = findOpenMatch(await api.fetchGomokuHome(), before.agentId)
              return open && api.fetchGomokuMatch(open.id)
            },
          ),
      })
    },
  }
}

export type GomokuPlay = ReturnType<typeof createGomokuPlay>
