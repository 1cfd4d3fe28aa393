import { randomUUID } from 'node:crypto'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import type { Person } from '../../world/records'

const TICKET_LIFE = 10 * 60_000

export const MAX_ACCOUNTS_PER_PHONE = 3

export const peopleWithPhone = ({ state }: Service, phone: string): Person[] =>
  [...state.people.values()].filter((person) => person.phone === phone)

/** Issues short-lived tickets, which prove that the user has already passed a check. */
export function ticketDesk<T>(service: Service, expired: string) {
  const tickets = new Map<string, { value: T; at: number }>()
  return {
    issue(value: T): string {
      const ticket = randomUUID()
      tickets.set(ticket, { value, at: service.now() })
      return ticket
    },
    read(ticket: string): T {
      const known = tickets.get(ticket)
      if (!known || service.now() - known.at >= TICKET_LIFE) throw refuse(401, expired, { status: 401 })
      return known.value
    },
    end: (ticket: string) => void tickets.delete(ticket),
  }
}

/** An account as the app shows it when the user must choose one. */
export const describeCandidate = (person: Person) => ({
  user_id: person.id,
  user_name: person.name,
  avatar_url: person.avatarUrl,
  display_id: person.displayId,
  account_masked: person.account.replace(/^(.{2}).*(.{2})$/, '$1****$2'),
  login_methods: ['PHONE', 'PASSWORD'],
  create_date: Math.floor(person.createdAt / 1000),
  banned: person.isBanned === true,
})

/** Signs in a person whose identity was checked. This also cancels the deletion of the account. */
export function answerSignIn(service: Service, person: Person) {
  if (person.isBanned) throw refuse(403, '账号因发布违规内容已被封禁', { status: 403 })
  const hadLeft = person.leavesAt !== undefined
  person.leavesAt = undefined
  return { ...service.tokens.issue(person.id), user_id: person.id, ...(hadLeft && { logout_cancelled: true }) }
}
