/*
 * Builds the ranking of the people who talk with an agent. The user's value is counted from stored
 * messages, the other values are made up from a seed; then all are sorted together. Two routes
 * share the same board and differ in the period.
 */
import type { Service } from '../server'
import { describeFrame } from '../shared/describeFrame'
import { describeTitle } from '../shared/describeTitle'
import { chanceOf } from '../world/chance'
import type { Person } from '../world/records'

/**
 * Joins the others on a board, so that the list can also contain a deleted account. It has just
 * the fields that the items read directly.
 */
const GONE = { id: '20099', name: '已注销用户', avatarUrl: '' }

/** Who has talked most with an agent. The user's own place comes from what they have really said. */
export default function addActivityBoard({ get, state }: Service) {
  // No chat with the agent counts as 0 messages, which keeps the user off the board.
  const saidBy = (user: Person, agentId: string) =>
    (state.chats.find((chat) => chat.userId === user.id && chat.agentId === agentId)?.messages ?? []).filter(
      ({ from }) => from === 'user',
    ).length

  function describeBoard(user: Person, agentId: string, period: string) {
    const agent = state.agents.get(agentId)
    const share = period === 'month' ? 0.12 : 1
    // hardly anybody talks with a quiet one
    const others = (agent?.chats ?? 0) < 200 ? [] : [...state.people.values(), GONE].filter(({ id }) => id !== user.id)
    // The fourth power makes high values rare: a draw of 50 gives 5⁴ = 625, and 100 would give
    // 10,000. For a month, 625 shrinks to 75. A draw of 8 rounds to 0 and is dropped.
    const entries = [
      { person: user, value: saidBy(user, agentId) * 10 },
      ...others.map((person) => ({
        person,
        value: Math.round((chanceOf(`${period}:${agentId}:${person.id}`).between(0, 100) / 10) ** 4 * share),
      })),
    ]
      .filter(({ value }) => value > 0)
      .sort((a, b) => b.value - a.value)
    // `findIndex` gives -1 for a user who isn't listed, so the rank becomes 0 and is sent as null.
    // It is taken from the full list and may be beyond the 100 items sent.
    const ownRank = entries.findIndex(({ person }) => person === user) + 1
    return {
      model_id: agentId,
      model_name: agent?.name ?? '',
      model_avatar_url: agent?.avatarUrl ?? '',
      total_contributors: entries.length,
      current_user_rank: ownRank || null,
      current_user_activity: saidBy(user, agentId) * 10,
      current_user_rank_public: true,
      items: entries.slice(0, 100).map(({ person, value }, index) => {
        // May be undefined for a deleted account, so name and picture come from the entry instead.
        const known = state.people.get(person.id)
        return {
          rank: index + 1,
          user_id: person.id,
          user_name: person.name,
          avatar_url: person.avatarUrl,
          ...describeFrame(known),
          ...describeTitle(known),
          activity_value: value,
        }
      }),
    }
  }

  get('/model/getActivityLeaderboard', { query: { model_id: 'id', period: 'text' } }, ({ user, query }) =>
    describeBoard(user, query.model_id, query.period),
  )
  get('/deziv/activity/contributors', { query: { modelId: 'id' } }, ({ user, query }) =>
    describeBoard(user, query.modelId, 'all'),
  )
}
