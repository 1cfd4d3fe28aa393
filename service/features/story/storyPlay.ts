/*
 * Plays stories turn by turn. A new turn is planned in full when it is requested, then streamed at
 * the pace of its events, and only written into the save by settle once its last event is due. If
 * the client leaves early, the next lookup of a save settles the turn instead, which is why the
 * handlers fetch saves through findSave. Energy is reserved when a turn begins and booked when it
 * is settled. The rest of the routes read messages, rewind, set the persona and start a game from
 * an agent card.
 */
import { eventStream, pause, refuse } from '../../http/answers'
import type { Service } from '../../server'
import { answerOnce } from '../../shared/answerOnce'
import { WINDOW } from '../../shared/describeSaves'
import { planTurn, type Turn, type Wish } from '../../shared/story/storyTurns'
import { storyBook } from '../../shared/storyBook'
import { noteEnding } from '../../shared/storyEndings'
import { TWISTS } from '../../shared/storyPhrases'
import type { StorySave } from '../../shared/storySave'
import { modelPrice } from '../../shared/talk/replyPrice'
import type { Person } from '../../world/records'
import { planReply } from '../../world/replies'

/**
 * Each value must stay the upper-case form of its key, because regenerating a turn gets the kind
 * back by lower-casing the source. Kinds not listed here are stored as CHAT.
 */
const SOURCES: Record<string, string> = {
  suggestion: 'SUGGESTION',
  continue: 'CONTINUE',
  twist: 'TWIST',
  finale: 'FINALE',
}
/**
 * The user's line for kinds that may arrive without content.
 */
const WORDS: Record<string, string> = { continue: '（让剧情继续）', finale: '（请导演为故事写下结局）' }

/** Playing stories. A turn is written to its end, even if the client disconnects. */
export default function addStoryPlay(service: Service) {
  const { get, post, state, now } = service
  const book = storyBook(state, now)
  const once = answerOnce()
  /** By request id. A repeated request gets the same turn and isn't charged again. */
  const turns = new Map<string, Turn>()
  /** Functions that release the energy reserved for running turns. */
  const releases = new WeakMap<Turn, () => void>()

  function settle(turn: Turn) {
    const { save, lines, progress, replaces, counts, cost } = turn
    // Event times are milliseconds after the start. If the last event is at 8000, nothing happens
    // before eight seconds have passed, however often this is called.
    if (turn.isSettled || Date.now() < turn.startedAt + (turn.events.at(-1)?.at ?? 0)) return
    turn.isSettled = true
    // The reservation is returned before the check below, so a turn that doesn't count gives its
    // energy back and changes nothing else.
    releases.get(turn)?.()
    if (!counts) return
    // A regenerated turn keeps the user's line of the old one and loses its other lines. The old
    // progress entry is popped because a new one is pushed below, so the number of entries stays
    // the same.
    if (replaces) {
      save.lines = save.lines.filter(({ turnId, senderType }) => turnId !== replaces || senderType === 'USER')
      save.progress.pop()
    }
    save.lines.push(...lines)
    if (save.card && !replaces) save.card.lines += 1
    save.progress.push(progress)
    if (progress.ending) noteEnding(state, save, progress.ending)
    save.updatedAt = now()
    state.people.get(save.userId)?.purse.book('energy', -cost, '故事推进')
  }

  const findSave = (user: Person, id = ''): StorySave => {
    // Turns whose client has left are written here, so the save that is returned already contains
    // them.
    for (const turn of turns.values()) settle(turn)
    const save = state.storySaves.get(id)
    if (save?.userId !== user.id) throw refuse(404, '故事存档不存在')
    return save
  }

  function begin(user: Person, save: StorySave, wish: Wish): Response {
    const known = turns.get(wish.requestId)
    const hasEnd = ['done', 'error'].includes(known?.events.at(-1)?.event.event ?? '')
    // A turn that ends in "done" or "error" is replayed whenever its id is repeated. One that
    // broke off without either is replayed only until it is settled; after that the same id starts
    // a new turn.
    if (known && (hasEnd || !known.isSettled)) return stream(known)
    if (!save.card && !state.stories.has(save.storyId))
      throw refuse(409, '作者已经删除了这个故事，存档还在，但不能继续推进')
    // One running turn per save, since turns append to the same lines and progress. Finished ones
    // don't block, because findSave has just settled them.
    if ([...turns.values()].some((turn) => turn.save === save && !turn.isSettled))
      throw refuse(409, '上一幕还在写，请稍等')
    // Refused content stops here, before any energy is reserved or a turn is recorded.
    const { refusal } = planReply(wish.content, '')
    if (refusal) throw refuse(refusal.code, refusal.message)
    const release = user.purse.reserve('energy', wish.cost)
    const turn = planTurn(state, save, wish, Date.now())
    releases.set(turn, release)
    turns.set(wish.requestId, turn)
    return stream(turn)
  }

  const stream = (turn: Turn) =>
    eventStream(async function* () {
      for (const { at, event } of turn.events) {
        // For a repeated request the wait is negative for events already due, so they are sent at
        // once and the rest keep their original times.
        const wait = turn.startedAt + at - Date.now()
        if (wait > 0) await pause(wait)
        yield event
      }
      settle(turn)
    })

  /** Includes the user's message of the running turn, but the scene only when it is finished. */
  get('/story/conversations/:id', ({ user, params }) => {
    const save = findSave(user, params.id)
    const running = [...turns.values()].find((turn) => turn.save === save && !turn.isSettled)
    const said = running?.lines.filter(({ senderType }) => senderType === 'USER') ?? []
    // Describes a copy, so the user's running message is shown without being stored twice when the
    // turn is settled.
    return book.describe({ ...save, lines: [...save.lines, ...said] })
  })

  get(
    '/story/conversations/:id/messages',
    { query: { limit: 'int', before: 'int?' } },
    ({ user, params, query: { limit, before = WINDOW ** 3 } }) => {
      const save = findSave(user, params.id)
      // The order is compared after describing, since the number comes from describeLine. The last
      // lines below the limit are then taken: with before 31 and limit 10, consecutive orders give
      // 21 to 30.
      const older = save.lines.map(book.describeLine(save)).filter(({ message_order }) => message_order < before)
      return older.slice(-limit)
    },
  )

  const SCENE = { model_type: 'int', client_request_id: 'text', stream_mode: 'text' } as const
  post(
    '/story/conversations/:id/chat/stream',
    { body: { ...SCENE, kind: 'text', content: 'text?', target_model_id: 'id?', twist_id: 'text?' } },
    ({ user, params, body }) => {
      const { kind, content, twist_id, target_model_id, client_request_id, model_type } = body
      const save = findSave(user, params.id)
      // Sent content comes first, then the title of a twist, then the fixed words of the kind. A
      // plain message without content has none of these and is refused.
      const text = content ?? (twist_id ? `【剧情转折·${TWISTS[twist_id]?.title}】` : WORDS[kind])
      if (!text) throw refuse(400, '缺少内容', { status: 400, wrong: `a turn of the kind "${kind}" without a text` })
      return begin(user, save, {
        requestId: client_request_id,
        kind,
        content: text,
        source: SOURCES[kind] ?? 'CHAT',
        target: target_model_id,
        cost: modelPrice(user, model_type, now()),
      })
    },
  )

  post('/story/conversations/:id/turns/:turn/regenerate/stream', { body: SCENE }, ({ user, params, body }) => {
    const save = findSave(user, params.id)
    const known = turns.has(body.client_request_id)
    const last = save.lines.at(-1)
    // A repeated request skips this check: its own turn may have replaced the one in the path by
    // now, and begin should still be able to replay it.
    if (!known && last?.turnId !== params.turn) throw refuse(409, '只能重说最新的一幕')
    // The first line of the turn supplies the wish again, so the same text, source and target are
    // played anew.
    const { content = '', source = 'CHAT', target } = save.lines.find(({ turnId }) => turnId === params.turn) ?? {}
    return begin(user, save, {
      requestId: body.client_request_id,
      kind: source === 'CHAT' ? 'message' : source.toLowerCase(),
      content,
      source,
      target,
      cost: modelPrice(user, body.model_type, now()),
      replaces: params.turn,
    })
  })

  post('/story/conversations/:id/turns/:turn/rewind', ({ user, params }) => {
    const save = findSave(user, params.id)
    const turnNo = save.lines.find(({ turnId }) => turnId === params.turn)?.turnNo
    if (turnNo === undefined) throw refuse(404, '这一幕已经不在了')
    // Progress has one entry for the start and one per turn, so turn number n sits at index n.
    // With six entries and turn 3, two turns are deleted and four entries remain.
    const deleted = save.progress.length - 1 - turnNo
    save.lines = save.lines.filter((line) => line.turnNo <= turnNo)
    save.progress.length = turnNo + 1
    return { deleted_turns: deleted }
  })

  post(
    '/story/conversations/:id/persona',
    { body: { custom: 'bool', name: 'text?', sex: 'text?', prompt: 'text?' } },
    ({ user, params, body }) => {
      const save = findSave(user, params.id)
      save.persona = body.custom ? body : {}
      const { persona_custom, persona_name, persona_sex, persona_prompt } = book.describe(save)
      return { persona_custom, persona_name, persona_sex, persona_prompt }
    },
  )

  post('/agent-card/:id/play', { body: { new_save: 'bool', request_id: 'text?' } }, ({ user, params, body }) => {
    const card = state.agentFor(user.id, params.id)
    if (card.kind === 'STANDARD') throw refuse(400, '这张卡片不能开局')
    // Games from a card have no story in the state, so this made-up id is what groups their saves.
    const storyId = `card-${card.id}`
    const known = book.savesOf(user, storyId).find(({ isCurrent }) => isCurrent)
    const begin = () => book.begin(user, storyId, card)
    return book.describe(known && !body.new_save ? known : once(user, body.request_id, begin))
  })
}
