/*
 * Ranks people by the number of messages they sent to one agent. Real messages are counted for the
 * people who are not background persons, while the background ones and a deleted user divide a
 * share of the agent's past messages by weights. Both routes end in describeBoard, which merges
 * the two groups, sorts them and cuts the list to a hundred places.
 */
import { chinaDate } from '@/core/chinaTime'
import type { Service } from '../../server'
import { describeFrame } from '../../shared/describeFrame'
import { describeTitle } from '../../shared/describeTitle'
import { linesBetween } from '../../shared/sharedPast'
import { countPastMessages } from '../../world/activity'
import { chanceOf } from '../../world/chance'
import { isBackgroundPerson } from '../../world/makeWorld'
import type { Person } from '../../world/records'

type BoardPeriod = 'month' | 'all'

const GONE = { id: '20099', name: '已注销用户', avatarUrl: '' }
/** The part of an agent's earlier messages that came from the people on its board. */
const SHARE = 0.3

/** Who has talked most with an agent. For people whom visitors can sign in as, it counts their real messages. */
export default function addActivityBoard({ get, state, now }: Service) {
  const saidBy = (person: Person, agentId: string, period: BoardPeriod) => {
    const month = chinaDate(now()).slice(0, 7)
    const isCounted = (time: number) => period === 'all' || chinaDate(time).startsWith(month)
    const friend = state.phone.friendsOf(person.id).find(({ agent }) => agent.id === agentId)
    // The two sources mark the sender differently: messenger messages carry the person's id, chat
    // lines the word 'user'.
    const inMessenger = friend?.messages.filter(({ from }) => from === person.id) ?? []
    const inChat = linesBetween(state, person.id, agentId).filter(({ from }) => from === 'user')
    return [...inChat, ...inMessenger].filter(({ createdAt }) => isCounted(createdAt)).length
  }

  function describeBoard(user: Person, agentId: string, period: BoardPeriod) {
    const agent = state.agents.get(agentId)
    const people = [...state.people.values()]
    const extras = [...people.filter(isBackgroundPerson), GONE]
    // The fourth power makes a few people stand out: draws of 500 and 1000 become weights of 1 to
    // 16. The seed holds just the two ids, so neither the period nor the time enters into it.
    const keenness = extras.map(({ id }) => chanceOf(`${agentId}:${id}`).between(0, 1000) ** 4)
    const all = keenness.reduce((sum, one) => sum + one, 0)
    const lines = agent ? countPastMessages(agent, period, now()) * SHARE : 0
    // With 1000 past messages the extras share 300, and one who holds a quarter of all weights
    // gets 75. Whoever ends at zero is dropped before the ranking.
    const entries = [
      ...people
        .filter((person) => !isBackgroundPerson(person) && !person.isBanned)
        .map((person) => ({ person, value: saidBy(person, agentId, period) })),
      ...extras.map((person, place) => ({ person, value: Math.round((lines * (keenness[place] ?? 0)) / all) })),
    ]
      .filter(({ value }) => value > 0)
      .sort((a, b) => b.value - a.value)
    // The user is found by object identity, so it must be the same object that state.people holds.
    // Someone who is not listed gives -1, thus 0 here and null in the answer.
    const ownRank = entries.findIndex(({ person }) => person === user) + 1
    return {
      model_id: agentId,
      model_name: agent?.name ?? '',
      model_avatar_url: agent?.avatarUrl ?? '',
      total_contributors: entries.length,
      current_user_rank: ownRank || null,
      current_user_activity: saidBy(user, agentId, period),
      current_user_rank_public: !user.hidesRank,
      items: entries.slice(0, 100).flatMap(({ person, value }, index) => {
        const known = state.people.get(person.id)
        // Hidden people are left out only after the places are given, so the others keep their
        // true rank: if the second is hidden, the list goes from 1 to 3. They still count in
        // total_contributors.
        if (known?.hidesRank) return []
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
    describeBoard(user, query.model_id, query.period === 'month' ? 'month' : 'all'),
  )
  get('/deziv/activity/contributors', { query: { modelId: 'id' } }, ({ user, query }) =>
    describeBoard(user, query.modelId, 'all'),
  )
}
