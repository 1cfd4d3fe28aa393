/*
 * Serves three leaderboards: agents by messages in a day or a month, and people by the copper they
 * recharged. A request computes its values afresh from the shared state, and one helper sorts them
 * and cuts out the wanted rows. Nothing is stored between requests, so a new message or recharge
 * shows at the next call.
 */
import { chinaDay } from '@/core/chinaTime'
import type { Service } from '../../server'
import { countMessagesTo, daysIn, type Period } from '../../world/activity'
import { chanceOf } from '../../world/chance'
import { isBackgroundPerson } from '../../world/makeWorld'
import type { Person } from '../../world/records'

/** "page" is the number of rows to skip, not the number of a page. */
const paging = { page: 'int', page_size: 'int' } as const

export default function addRankings(service: Service) {
  const { state, now } = service

  // Works out each row's value once before sorting, highest first. Equal values keep the order of
  // the input because the sort is stable. With page 20 and page_size 10 the result holds rows 20
  // to 29.
  const rank = <T>(
    rows: Iterable<T>,
    value: (row: T) => number,
    { page, page_size }: Record<'page' | 'page_size', number>,
  ) =>
    [...rows]
      .map((row) => ({ row, value: value(row) }))
      .sort((a, b) => b.value - a.value)
      .slice(page, page + page_size)

  const activity = (path: string, period: Period) =>
    service.get(path, { query: paging }, ({ query }) =>
      rank(state.publicAgents(), (agent) => countMessagesTo(agent, period, now()), query).map(
        ({ row: agent, value }) => ({
          model_id: agent.id,
          model_name: agent.name,
          avatar_url: agent.avatarUrl,
          author_name: state.people.get(agent.authorId)?.name ?? '',
          activity_number: value,
        }),
      ),
    )
  activity('/model/getModelActivity', 'day')
  activity('/model/getMouthModelActivity', 'month')

  service.get('/model/rechargeMoney', { query: { ...paging, period: 'text' } }, ({ query }) => {
    // Has no purse, so rechargedBy gives this row an invented amount.
    const gone = { id: '20099', name: '已注销用户', avatarUrl: '' }
    const people = [...state.people.values(), gone]
    const days = daysIn(query.period === 'monthly' ? 'month' : 'day', now())
    /** Uses the person's bill, or an invented amount for sample people in the background. */
    const rechargedBy = (person: Person | typeof gone) => {
      // Days are counted by the calendar in China, not as spans of 24 hours.
      if ('purse' in person && !isBackgroundPerson(person))
        return person.purse
          .bill('copper')
          .filter(({ reason, at }) => reason.startsWith('充值') && chinaDay(now()) - chinaDay(at) < days)
          .reduce((sum, { change }) => sum + change, 0)
      const { between } = chanceOf(`recharge:${person.id}`)
      // The cube keeps most amounts low: a draw of 500 gives 0.125 * 3000 = 375, a draw of 1000
      // gives 3000.
      const today = (between(100, 1000) / 1000) ** 3 * 3000
      // One day leaves the factor at 1, so 375 becomes 3750. With 30 days and a draw of 400 the
      // factor is 12.6, which gives 47250.
      return Math.round(today * (1 + ((days - 1) * between(200, 600)) / 1000)) * 10
    }
    // Zero amounts go before the cut, so they take up no places on a page.
    const known = people.filter((person) => rechargedBy(person) > 0)
    return rank(known, rechargedBy, query).map(({ row: person, value }) => ({
      user_id: person.id,
      user_name: person.name,
      avatar_url: person.avatarUrl,
      day_recharge: value,
    }))
  })
}
