/*
 * Builds the rows of the messenger's conversation list for friends and groups, handles pinning,
 * hiding and clearing, and ranks agents by messages received. Both lists take the same path:
 * hidden talks are filtered out, the rest are sorted, and `describeTalk` supplies the fields they
 * have in common. Pins and hidden marks are kept beside the talks, in weak collections keyed by
 * the talk object, so they work as long as `phone` hands out the same object for the same talk.
 * They live in memory and are gone after a restart.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { describeSpark } from '../../shared/describeFriend'
import { countMessagesTo } from '../../world/activity'
import type { Friend, Group, PhoneMessage } from '../../world/phone'
import type { Person } from '../../world/records'

type Talk = Friend | Group

/** The list of conversations in the messenger, and the actions for its rows. */
export default function addMicroList({ get, post, put, delete: remove, state, now }: Service) {
  const { phone } = state
  const pinned = new WeakSet<Talk>()
  /** Hidden conversations with their last message at that time. A newer message shows them again. */
  const hidden = new WeakMap<Talk, PhoneMessage | undefined>()

  // `has` is needed because an empty talk is stored with `undefined`, which is also what `get`
  // returns for a talk that was never hidden. Without it, every empty talk would vanish from the
  // list.
  const isShown = (talk: Talk) => !hidden.has(talk) || hidden.get(talk) !== talk.messages.at(-1)
  const hide = (talk: Talk) => void hidden.set(talk, talk.messages.at(-1))
  // Pins and the talk itself stay. With no messages left, `activeAt` falls back to the start date,
  // so the row usually moves down.
  const clear = (talk: Talk) => {
    talk.messages = []
    talk.unread = 0
  }
  const friendsOf = (user: Person, ids: unknown[]) => ids.map((id) => phone.friendOf(user.id, String(id)))
  // Friends have `since` and groups have `createdAt`, so the `in` test tells the two types apart.
  const activeAt = (talk: Talk) => talk.messages.at(-1)?.createdAt ?? ('since' in talk ? talk.since : talk.createdAt)
  // Pinned talks come first and time decides within each part: a pinned talk last active at 100
  // stands above an unpinned one at 900. The subtraction gives 0 for equal pins, which lets `||`
  // go on to the time.
  const newestFirst = <T extends Talk>(talks: T[]) =>
    talks.toSorted((a, b) => Number(pinned.has(b)) - Number(pinned.has(a)) || activeAt(b) - activeAt(a))

  const describeTalk = (talk: Talk) => {
    const last = talk.messages.at(-1)
    // A message without a card counts as `TEXT`. For a card, the type is split off and the other
    // fields become JSON, used when the message has no text: a poke shows its sentence, a proposal
    // its card data.
    const { type = 'TEXT', ...card } = last?.card ?? {}
    return {
      last_message: last?.text || (last?.card ? JSON.stringify(card) : ''),
      last_message_type: type,
      last_message_time: last && writeChinaTime(last.createdAt),
      unread: talk.unread,
      is_pinned: pinned.has(talk),
    }
  }

  get('/phone/getQQConnectList', ({ user }) =>
    newestFirst(phone.friendsOf(user.id).filter(isShown)).map((friend) => {
      const { agent, remark, couple } = friend
      const { streakDays, level, levelName, active, visible } = describeSpark(friend, now())
      return {
        ...describeTalk(friend),
        model_id: agent.id,
        name: agent.name,
        remark_name: remark,
        avatar_url: agent.avatarUrl,
        has_add: 1,
        audit_status: 1,
        is_owner: agent.authorId === user.id,
        romance_status: couple ? 'ACTIVE' : 'NONE',
        spark_days: streakDays,
        spark_level: level,
        level_name: levelName,
        spark_active: active,
        spark_visible: visible,
      }
    }),
  )
  get('/deziv/group/list', ({ user }) => ({
    list: newestFirst(phone.groupsOf(user.id).filter(isShown)).map((group) => ({
      ...describeTalk(group),
      group_id: group.id,
      group_name: group.name,
      avatar_url: group.avatarUrl,
      create_time: writeChinaTime(group.createdAt),
    })),
  }))
  get('/deziv/drafts', ({ user }) => phone.draftsOf(user.id))

  put('/deziv/chat/pin', { body: { modelId: 'id', pinned: 'bool' } }, ({ user, body }) => {
    // Both branches can be repeated without effect. Groups have no such route, so their
    // `is_pinned` stays false.
    const friend = phone.friendOf(user.id, body.modelId)
    if (body.pinned) pinned.add(friend)
    else pinned.delete(friend)
  })
  post('/deziv/chat/hide', { body: { model_id: 'id' } }, ({ user, body }) =>
    hide(phone.friendOf(user.id, body.model_id)),
  )
  post('/deziv/group/:id/hide', ({ user, params: { id = '' } }) => hide(phone.groupOf(user.id, id)))
  remove('/deziv/group/:id/messages', ({ user, params: { id = '' } }) => clear(phone.groupOf(user.id, id)))

  // Accepts 1 to 100 talks; 0 and 101 are refused before any talk is changed. An id given twice
  // does no harm, since hiding or clearing again gives the same result.
  const change = (talks: Friend[], apply: (friend: Friend) => void) => {
    if (talks.length === 0 || talks.length > 100) throw refuse(400, '单次最多选择100个单聊', { wrong: 'too many ids' })
    for (const talk of talks) apply(talk)
  }
  const batch = { body: { modelIds: 'list' } } as const
  post('/deziv/chat/batch/hide', batch, ({ user, body }) => change(friendsOf(user, body.modelIds), hide))
  post('/deziv/chat/batch/clear', batch, ({ user, body }) => change(friendsOf(user, body.modelIds), clear))

  get('/deziv/activity/leaderboard', { query: { period: 'text' } }, ({ query }) => {
    // Any other value, such as `day`, is treated as `all`.
    const period = query.period === 'week' || query.period === 'month' ? query.period : 'all'
    const ranked = [...state.agents.values()]
      // users can't write to cards there
      .filter(({ status, kind }) => !status && kind === 'STANDARD')
      .map((agent) => ({ agent, lines: countMessagesTo(agent, period, now()) }))
      .filter(({ lines }) => lines > 0)
      .toSorted((a, b) => b.lines - a.lines)
    // Agents with equal counts still get different ranks: 40, 40 and 12 lines become places 1, 2
    // and 3. The sort is stable, so ties keep their order from `state.agents`.
    return {
      items: ranked.slice(0, 50).map(({ agent, lines }, place) => ({
        rank: place + 1,
        model_id: agent.id,
        model_name: agent.name,
        avatar_url: agent.avatarUrl,
        author_name: state.people.get(agent.authorId)?.name,
        activity_value: lines,
      })),
    }
  })
}
