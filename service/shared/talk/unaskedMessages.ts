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
/** So often it is looked up who wants to be written to. */
const ROUND = 3000
/** After so much silence the two aren't talking any more. */
const SILENCE = 2 * MINUTE

/** Has agents greet people at the hour that these have set, and write of their own accord. Answers what begins it. */
export function writeUnasked({ state, now, push }: Pick<Service, 'state' | 'now' | 'push'>): () => void {
  const speech = agentWords({ state, now })
  const companies = companyIn(state)

  const talkOf = (scope: Scope, user: Person, agentId: string) =>
    scope === 'SIM' ? state.phone.friendOf(user.id, agentId) : state.chatOf(user.id, agentId)
  /** Writes without being asked; false when the user can't pay for it. */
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

  /** Since the last round; a greeting whose hour has long passed isn't made up for. */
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
    // nobody is pressed for an answer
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
  /** Nobody looks before the first one wants to be written to. */
  return () => {
    if (!rounds) lookedAt = now()
    rounds ??= setInterval(writeDue, ROUND).unref()
  }
}
