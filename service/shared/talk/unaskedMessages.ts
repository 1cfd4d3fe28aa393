import { writeChinaTime } from '@/core/chinaTime'
import type { Service } from '../../server'
import type { Occasion } from '../../words/answers'
import type { Person } from '../../world/records'
import { agentWords } from '../agentWords'
import { type Company, companyIn, FREQUENCIES, type Scope } from '../company'
import { tellMessage } from './tellMessage'

export const ENERGY_PER_MESSAGE = 2

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE
/** How often to check who should get a message, in milliseconds. */
const ROUND = 3000
/** After a pause of this length, a conversation counts as over. */
const SILENCE = 2 * MINUTE

/**
 * Lets agents send greetings at the times that users have chosen, and messages on their own. Returns a function that
 * starts this.
 */
export function writeUnasked({ state, now, push }: Pick<Service, 'state' | 'now' | 'push'>): () => void {
  const speech = agentWords({ state, now })
  const companies = companyIn(state)

  const talkOf = (scope: Scope, user: Person, agentId: string) =>
    scope === 'SIM' ? state.phone.friendOf(user.id, agentId) : state.chatOf(user.id, agentId)
  /** Returns false if the user can't pay for the message. */
  function write({ user, scope, agentId, proactive }: Company, occasion?: Occasion): boolean {
    if (user.purse.energy < ENERGY_PER_MESSAGE) return false
    const agent = state.agentFor(user.id, agentId)
    const talk = talkOf(scope, user, agentId)
    const content = speech.say(user, agent, talk.messages, { occasion })
    user.purse.pay('energy', ENERGY_PER_MESSAGE, '智能体主动消息')
    proactive.wroteAt = now()
    const id = state.nextId()
    if ('agent' in talk) {
      state.phone.say(talk, agentId, content)
      const sender = {
        modelId: agentId,
        agentName: state.phone.nameFor(user.id, agent),
        agentAvatarUrl: agent.avatarUrl,
      }
      push(user.id, { type: 'deziv_proactive_message', noticeId: id, ...sender, content })
    } else {
      talk.messages.push({ id, from: 'agent', text: content, createdAt: now() })
      tellMessage(push, talk, agent, content)
    }
    return true
  }

  /** The time of the previous check. Greetings that are more than an hour late are skipped. */
  let lookedAt = now()
  const isDue = (clock: string) => {
    const at = Date.parse(`${writeChinaTime(now()).slice(0, 10)}T${clock}:00+08:00`)
    return at > lookedAt && at <= now() && now() - at < 60 * MINUTE
  }
  function writeOfItself(company: Company) {
    const { proactive, user, agentId, scope } = company
    const { enabled, nextAt = Infinity, wroteAt = 0, frequencyCode } = proactive
    const clock = writeChinaTime(now()).slice(11, 16)
    if (!enabled || now() < nextAt || clock < '08:00' || clock >= '23:00') return
    const { messages } = talkOf(scope, user, agentId)
    if (now() - (messages.at(-1)?.createdAt ?? 0) < SILENCE) return
    const own = [user.id, 'user']
    // an agent doesn't write again before the user has answered
    if (wroteAt && !messages.some(({ from, createdAt }) => own.includes(from) && createdAt > wroteAt)) return
    proactive.nextAt = now() + DAY / (FREQUENCIES[frequencyCode] ?? 1)
    if (!write(company)) Object.assign(proactive, { enabled: false, pausedReason: '能量不足，已自动暂停' })
  }
  function writeDue() {
    for (const company of companies.all()) {
      const { morning_enabled, morning_time, night_enabled, night_time } = company.setting
      if (morning_enabled && isDue(morning_time)) write(company, 'morning')
      if (night_enabled && isDue(night_time)) write(company, 'night')
      writeOfItself(company)
    }
    lookedAt = now()
  }
  let rounds: NodeJS.Timeout | undefined
  /** The checks only start when the first user wants such messages. */
  return () => {
    if (!rounds) lookedAt = now()
    rounds ??= setInterval(writeDue, ROUND).unref()
  }
}
