/*
 * Serves leaderboards of agents by activity and of people by money spent. The figures aren't read
 * from records of these events but computed per request from chanceOf, then sorted and cut to the
 * requested rows by rank.
 */
import type { Service } from '../server'
import { chanceOf } from '../world/chance'

/** "page" is the place of the first row, not the number of a page. */
const paging = { page: 'int', page_size: 'int' } as const

export default function addRankings(service: Service) {
  const { state } = service

  // Computes each value once, sorts from high to low and cuts afterwards, so the order holds
  // across pages. A page of 20 with a page_size of 10 returns the places 20 to 29, counted from 0.
  const rank = <T>(
    rows: Iterable<T>,
    value: (row: T) => number,
    { page, page_size }: Record<'page' | 'page_size', number>,
  ) =>
    [...rows]
      .map((row) => ({ row, value: value(row) }))
      .sort((a, b) => b.value - a.value)
      .slice(page, page + page_size)

  // With 1000 chats, a share of 0.04 and a draw of 500, the activity is 1000 * 0.04 * 0.5 = 20.
  const activity = (path: string, period: string, share: number) =>
    service.get(path, { query: paging }, ({ query }) =>
      rank(
        state.publicAgents(),
        (agent) => Math.round(agent.chats * share * (chanceOf(`${period}:${agent.id}`).between(400, 1000) / 1000)),
        query,
      ).map(({ row: agent, value }) => ({
        model_id: agent.id,
        model_name: agent.name,
        avatar_url: agent.avatarUrl,
        author_name: state.people.get(agent.authorId)?.name ?? '',
        activity_number: value,
      })),
    )
  activity('/model/getModelActivity', 'daily', 0.04)
  activity('/model/getMouthModelActivity', 'monthly', 0.9)

  service.get('/model/rechargeMoney', { query: { ...paging, period: 'text' } }, ({ query }) => {
    const gone = { id: '20099', name: '已注销用户', avatarUrl: '' }
    const people = [...[...state.people.values()].filter((person) => person.introduction), gone]
    // Any period other than "monthly" uses the smaller amount. The cube below keeps high sums
    // rare: a draw of 500 gives an eighth, so 6500 * 10 = 65,000 for a month.
    const most = query.period === 'monthly' ? 52_000 : 3_000
    return rank(
      people,
      ({ id }) => Math.round((chanceOf(`${query.period}:${id}`).between(100, 1000) / 1000) ** 3 * most) * 10,
      query,
    ).map(({ row: person, value }) => ({
      user_id: person.id,
      user_name: person.name,
      avatar_url: person.avatarUrl,
      day_recharge: value,
    }))
  })
}
