import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { describeTitle, TITLES } from '../../shared/describeTitle'
import { isSample } from '../../world/makeWorld'
import type { Person } from '../../world/records'

const DAY = 86_400_000

/** The titles that the user has earned, and the one that they wear. */
export default function addTitles(service: Service) {
  const startedAt = service.now()
  /** Only people with chats can have a title for talking most. */
  const talkers = new Set(service.state.chats.map(({ userId }) => userId))
  /**
   * The title for veterans is permanent, the one for yesterday's first place is still valid, and the one for the second
   * place has expired.
   */
  const awardsOf = (user: Person) => {
    const isKnown = isSample(user) && user.phone !== undefined
    return TITLES.map((title) => {
      const isPermanent = title.code === 'veteran_player'
      const isCurrent = isPermanent || title.code === 'daily_champion' || title.code === user.title
      const isWon = isPermanent || (talkers.has(user.id) && (isCurrent || title.code === 'daily_runner_up'))
      const obtained = isKnown && isWon
      const active = obtained && isCurrent
      const since = startedAt - (isCurrent ? 1 : 9) * DAY
      return {
        award_id: obtained ? `${user.id}-${title.code}` : '',
        title_code: title.code,
        title_name: title.name,
        title_rank: title.rank,
        description: title.description,
        valid_until: isPermanent || !obtained ? null : writeChinaTime(since + 2 * DAY),
        obtained,
        active,
        equipped: title.code === user.title,
        acquired_count: obtained ? (isPermanent ? 1 : 2) : 0,
        settlement_date: obtained ? writeChinaTime(since) : null,
      }
    })
  }

  service.get('/title/mine', ({ user }) => ({
    titles: awardsOf(user),
    equipped_title: awardsOf(user).find(({ equipped }) => equipped) ?? null,
    server_time: writeChinaTime(service.now()),
  }))

  service.post('/title/equip', { body: { award_id: 'text' } }, ({ user, body }) => {
    const award = awardsOf(user).find(({ award_id }) => award_id === body.award_id)
    if (!award?.active) throw refuse(400, '这个称号已经过期')
    user.title = award.title_code
    return describeTitle(user)
  })

  service.post('/title/unequip', ({ user }) => {
    user.title = undefined
  })
}
