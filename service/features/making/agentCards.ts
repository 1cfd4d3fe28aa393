/*
 * Shows, edits, saves and drafts cards, which are agents of any kind but STANDARD. A card's
 * content lives in the form stored on its agent, and samples fill in for agents without one. Pages
 * and editors read that form through findCard and formOf, while both save routes end in saveCard,
 * which makes a new agent or changes a known one. Saves and drafts run under one answerOnce, keyed
 * by user and request id.
 */
import { asJsonObject, type JsonObject, readObjectList, readText } from '@/core/json'
import { pause, refuse } from '../../http/answers'
import type { Service } from '../../server'
import { answerOnce } from '../../shared/answerOnce'
import { liveRoomOf } from '../../shared/liveRooms'
import { changeAgent, makeAgent } from '../../shared/madeAgents'
import { categoriesIn } from '../../shared/making/categories'
import { storyBook } from '../../shared/storyBook'
import type { Agent, AgentKind, Person } from '../../world/records'
import { draftCard, sampleCard } from '../../world/sampleCards'

const DRAFT_COST = 2

/** Cards for groups, games and live rooms: their pages and editors. */
export default function addAgentCards(service: Service) {
  const { get, post, state } = service
  const once = answerOnce()
  const book = storyBook(state, service.now)

  // A standard agent is refused with 404 just like an unknown id. Ownership is checked only if a
  // user is passed, as the editors and saveCard do; the public page passes none.
  const findCard = (id: string | undefined, user?: Person): Agent => {
    const agent = state.agents.get(id ?? '')
    if (!agent || agent.kind === 'STANDARD') throw refuse(404, '卡片不存在')
    if (user && agent.authorId !== user.id) throw refuse(403, '只能修改自己的卡片')
    return agent
  }
  const categories = categoriesIn(state)
  // The order of the spreads matters. The category id is looked up by name as a default that a
  // stored form may override, while model_id comes last so that the agent's real id wins over
  // whatever the form was saved with, such as the empty id of a new card.
  const formOf = (agent: Agent): JsonObject => ({
    first_type_id: categories.find(({ name }) => name === agent.category)?.id,
    ...(agent.form ?? sampleCard(agent)),
    model_id: agent.id,
  })

  /** Leaves out what players must not know: instructions, secrets, and how to reach an ending. */
  get('/agent-card/:id', ({ user, params }) => {
    const agent = findCard(params.id)
    const { cast, game, player_role } = formOf(agent)
    const rules = asJsonObject(game)
    // Copies just the kind and title, so any other field of an ending stays on the server.
    const endings = readObjectList(rules?.endings, ({ kind, title }) => ({ kind, title }))
    // Hidden endings are told only as a number: of five endings with two hidden, the player gets
    // three and a count of 2.
    const known = endings.filter(({ kind }) => kind !== 'HIDDEN')
    // Saves of a card are filed under "card-" and its id. Without a current save, or without game
    // rules, progress is an empty object.
    const save = book.savesOf(user, `card-${agent.id}`).find(({ isCurrent }) => isCurrent)
    return {
      model_id: agent.id,
      card_type: agent.kind,
      name: agent.name,
      avatar_url: agent.avatarUrl,
      player_role,
      cast: readObjectList(cast, ({ persona, secret, ...member }) => member),
      game: rules && { ...rules, endings: known, hidden_ending_count: endings.length - known.length },
      has_save: save !== undefined,
      progress: rules && save ? book.describeRounds(save) : {},
    }
  })

  get('/agent-card/:id/edit', ({ user, params }) => formOf(findCard(params.id, user)))
  // The editor of a live room also needs the coins left in the lucky bag pool, which belong to the
  // room and not to the form.
  get('/live-card/:id/edit', ({ user, params }) => {
    const agent = findCard(params.id, user)
    return { ...formOf(agent), lucky_bag_pool_balance: liveRoomOf(state, agent).pool }
  })

  // Makes a card if the form has no model_id, otherwise changes the user's own card. findCard
  // throws before anything is written, so a refused save leaves no trace.
  function saveCard(user: Person, kind: AgentKind, form: JsonObject, greeting: string) {
    const isPublic = form.status === 1
    const id = readText(form.model_id)
    const known = id ? findCard(id, user) : undefined
    // The forms have no tags, so a known card keeps its own and a new one starts with none. An
    // unknown category id becomes an empty name, and a missing background falls back to the
    // avatar.
    const saved = {
      name: readText(form.name),
      introduction: readText(form.introduction),
      greeting,
      gender: '其他' as const,
      category: categories.find((one) => one.id === form.first_type_id)?.name ?? '',
      tags: known?.tags ?? [],
      pictureUrl: readText(form.background_url) || readText(form.avatar_url),
      isPublic,
      form,
    }
    // makeAgent already receives the saved values, so changeAgent runs only for a card that
    // existed before.
    const agent = known ?? makeAgent(service, user, kind, saved)
    if (known) changeAgent(service, agent, saved)
    // The saved values carry no avatar, so it is set here for new and known cards alike.
    agent.avatarUrl = readText(form.avatar_url)
    return { model_id: agent.id, pending_review: isPublic }
  }

  const FACE = {
    request_id: 'text',
    model_id: 'id?',
    name: 'text',
    avatar_url: 'text',
    background_url: 'text?',
    introduction: 'text',
    motto: 'text?',
    first_type_id: 'id',
    status: 'int',
  } as const
  const PLAY = {
    ...FACE,
    card_type: 'text',
    scene: 'text',
    player_role: 'text?',
    rules: 'text?',
    cast: 'list',
    openings: 'list',
    game: 'object?',
  } as const
  post('/agent-card/save', { body: PLAY }, ({ user, body }) => {
    // Any card_type but GAME is treated as a group. Only groups need two members; a game may have
    // fewer.
    const kind = body.card_type === 'GAME' ? 'GAME' : 'GROUP'
    if (kind === 'GROUP' && body.cast.length < 2) throw refuse(400, '多人卡至少要有 2 位角色')
    // The first opening becomes the greeting, or an empty text if the list has none.
    const [greeting = ''] = readObjectList(body.openings, ({ content }) => readText(content))
    return once(user, body.request_id, () => saveCard(user, kind, body, greeting))
  })

  const LIVE = {
    ...FACE,
    setting: 'text',
    opening_remarks: 'text',
    live_topic: 'text?',
    allow_ai_lucky_bag: 'bool',
    lucky_bag_max_coins: 'int',
    auto_warmup: 'bool',
    like_reply: 'bool',
    accept_gifts: 'bool',
  } as const
  post('/live-card/save', { body: LIVE }, ({ user, body }) =>
    once(user, body.request_id, () => saveCard(user, 'LIVE', body, body.opening_remarks)),
  )

  const DRAFT = { body: { card_type: 'text', theme: 'text', request_id: 'text' } } as const
  post('/agent-card/draft', DRAFT, ({ user, body }) =>
    once(user, body.request_id, async () => {
      // Checked before the wait, so that a user with too little energy is refused at once and not
      // after 1.5 seconds.
      user.purse.mustHold('energy', DRAFT_COST)
      await pause(1500)
      // Paid before the answer is built, so remaining_energy is the balance after the charge: 10
      // becomes 8.
      user.purse.pay('energy', DRAFT_COST, 'AI 帮写卡片')
      const content = draftCard(body.theme, body.card_type === 'GAME', state.nextId)
      return { ...content, energy_cost: DRAFT_COST, remaining_energy: user.purse.energy }
    }),
  )
}
