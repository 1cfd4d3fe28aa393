import { apiGet, apiPost, askObject, encodePathSegment } from '@/core/api'
import { pickInt, pickTextOr } from '@/core/fields'
import { type GomokuHome, readGomokuHome } from './gomokuHome'
import { cellAt, type GomokuMatch, readGomokuMatch } from './gomokuMatch'
import { type GomokuReplay, readGomokuReplay } from './gomokuReplay'

const pathOf = (matchId: string, action = '') => `/deziv/gomoku/matches/${encodePathSegment(matchId)}${action}`

export const fetchGomokuHome = async (): Promise<GomokuHome> =>
  readGomokuHome(await askObject('游戏中心加载失败', apiGet('/deziv/gomoku/home')))

export const fetchGomokuMatch = async (matchId: string): Promise<GomokuMatch> =>
  readGomokuMatch(await askObject('棋局加载失败', apiGet(pathOf(matchId))))

export const fetchGomokuReplay = async (matchId: string): Promise<GomokuReplay> =>
  readGomokuReplay(await askObject('复盘加载失败', apiGet(pathOf(matchId, '/replay'))))

export const inviteGomokuAgent = async (agentId: string): Promise<GomokuMatch> =>
  readGomokuMatch(await askObject('邀请发送失败', apiPost('/deziv/gomoku/matches', { body: { modelId: agentId } })))

async function command(matchId: string, action: string, fallback: string, body?: object): Promise<GomokuMatch> {
  return readGomokuMatch(await askObject(fallback, apiPost(pathOf(matchId, action), { body })))
}

/** A repeat with the same `clientMoveId` is the same move. */
export const sendGomokuMove = (matchId: string, row: number, column: number, clientMoveId: string) =>
  command(matchId, '/moves', '落子失败', { row, col: column, clientMoveId })

export const sendGomokuLine = (matchId: string, content: string, requestId: string) =>
  command(matchId, '/chat', '消息发送失败', { content, requestId })

/**
 * Only the first undo in a match is free, and only the first hint. Each is carried out and paid once for its request
 * id.
 */
export const undoGomokuMove = (matchId: string, requestId: string) =>
  command(matchId, '/undo', '悔棋失败', { requestId })

export const resignGomokuMatch = (matchId: string) => command(matchId, '/resign', '认输失败')

/** Returns the new match. */
export const requestGomokuRematch = (matchId: string) => command(matchId, '/rematch', '再来一局失败')

export interface GomokuHint {
  readonly cell: number
  readonly message: string
  /** The number of hints in this match. Undefined if the service doesn't say. */
  readonly hintCount: number | undefined
}

export async function requestGomokuHint(matchId: string, requestId: string): Promise<GomokuHint> {
  const hint = await askObject('提示获取失败', apiPost(pathOf(matchId, '/hint'), { body: { requestId } }))
  return {
    cell: cellAt(pickInt(hint, ['row']) ?? 0, pickInt(hint, ['col']) ?? 0),
    message: pickTextOr(hint, ['message'], '试试这里'),
    hintCount: pickInt(hint, ['hintCount', 'hint_count']),
  }
}
