/*
 * Keeps the settings by which agents write to users unasked, and does the writing. Changing a
 * setting starts a single timer, whose rounds go through all companies, send the greetings that
 * are due and then let agents write of their own accord. Messages of both kinds pass through
 * write, which charges energy, stores the text in the phone or the chat and pushes it to the user.
 * The time of the last message, wroteAt, links them: after any such message an agent waits for a
 * reply before it writes of its own accord again.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../http/answers'
import type { Service } from '../server'
import { agentWords } from '../shared/agentWords'
import { type Company, companyIn, type Scope } from '../shared/company'
import type { Occasion } from '../words/occasions'
import type { Person } from '../world/records'

const ENERGY_PER_MESSAGE = 2

/** How often in a day. */
const FREQUENCIES: Record<string, number> = { RELAXED: 1, BALANCED: 2, CLOSE: 4 }

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE
/** So often it is looked up who wants to be written to. */
const ROUND = 3000

/** How an agent keeps company: greetings, messages of its own accord, and what it should keep in mind. */
export default function addCompanion({ get, put, state, now, push }: Service) {
  const speech = agentWords({ state, now })
  const companies = companyIn(state)
  // Hands out one record for each combination of names and always the same object, so a change
  // made by a caller lasts. Each record is a copy of the defaults; without the copy, all users
  // would share one.
  const remember = <T extends object>(first: T) => {
    const known = new Map<string, T>()
    return (...names: string[]) => {
      const key = names.join('|')
      const record = known.get(key) ?? { ...first }
      known.set(key, record)
      return record
    }
  }

  const talkOf = (scope: Scope, user: Person, agentId: string) =>
    scope === 'SIM' ? state.phone.friendOf(user.id, agentId) : state.chatOf(user.id, agentId)
  /** Writes without being asked; false when the user can't pay for it. */
  function write({ user, scope, agentId, proactive }: Company, occasion?: Occasion): boolean {
    // Checked before anything is made, so a refusal leaves no message, charge or time behind.
    if (user.purse.energy < ENERGY_PER_MESSAGE) return false
    const agent = state.agentFor(user.id, agentId)
    const talk = talkOf(scope, user, agentId)
    const content = speech.say(user, agent, talk.messages, { occasion })
    user.purse.pay('energy', ENERGY_PER_MESSAGE, '智能体主动消息')
    // Greetings set this too, so an unanswered greeting also holds back messages of the agent's
    // own accord.
    proactive.wroteAt = now()
    const id = state.nextId()
    // Only a phone friend has an 'agent' field here; this tells the two kinds of talk apart, each
    // with its own store and its own form of push.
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
      talk.unread += 1
      const sender = { model_id: agentId, sender_name: agent.name, avatar: agent.avatarUrl }
      push(user.id, { type: 'chat_message', ...sender, content })
    }
    return true
  }

  /** Since the last round; a greeting whose hour has long passed isn't made up for. */
  let lookedAt = now()
  // Due means that the time fell after the last look and not after now. With looks at 07:29:58 and
  // 07:30:01, a greeting for 07:30 goes out at the second, and the next round finds it behind
  // lookedAt. The day is that of China, whatever the server's time zone.
  const isDue = (clock: string) => {
    const at = Date.parse(`${writeChinaTime(now()).slice(0, 10)}T${clock}:00+08:00`)
    return at > lookedAt && at <= now() && now() - at < 60 * MINUTE
  }
  function writeOfItself(company: Company) {
    const { proactive, user, agentId, scope } = company
    // Without a nextAt the time never comes, because Infinity stays ahead of now.
    const { enabled, nextAt = Infinity, wroteAt = 0, frequencyCode } = proactive
    const clock = writeChinaTime(now()).slice(11, 16)
    // Clock texts with leading zeros sort like times, so comparing them is enough. Writing is
    // allowed from 08:00 until just before 23:00.
    if (!enabled || now() < nextAt || clock < '08:00' || clock >= '23:00') return
    const { messages } = talkOf(scope, user, agentId)
    // Phone messages carry the user's id as their sender and chat messages the word 'user', so
    // both are accepted.
    const own = [user.id, 'user']
    // nobody is pressed for an answer
    if (wroteAt && !messages.some(({ from, createdAt }) => own.includes(from) && createdAt > wroteAt)) return
    // Only now is the next time set: 6 hours ahead for CLOSE, 12 for BALANCED. While a reply was
    // awaited the old time stayed in the past, so the agent can write in the first round after the
    // reply.
    proactive.nextAt = now() + DAY / (FREQUENCIES[frequencyCode] ?? 1)
    // Lack of energy switches this off until the user turns it on again, whereas a greeting is
    // merely skipped.
    if (!write(company)) Object.assign(proactive, { enabled: false, pausedReason: '能量不足，已自动暂停' })
  }
  function writeDue() {
    for (const company of companies.all()) {
      const { morning_enabled, morning_time, night_enabled, night_time } = company.setting
      if (morning_enabled && isDue(morning_time)) write(company, 'morning')
      if (night_enabled && isDue(night_time)) write(company, 'night')
      writeOfItself(company)
    }
    // Moved on only after all companies are done, because each of them is measured against the
    // same last look.
    lookedAt = now()
  }
  let rounds: NodeJS.Timeout | undefined
  /** Nobody looks before the first one wants to be written to. */
  const beginRounds = () => {
    // Without this, the first round would reach back to the service's start and could send a
    // greeting whose time passed before it was switched on.
    if (!rounds) lookedAt = now()
    // A running timer is kept, so repeated changes don't add more of them. With unref it doesn't
    // keep the process alive.
    rounds ??= setInterval(writeDue, ROUND).unref()
  }

  const describe = ({ setting }: Company) => ({ ...setting, energy_per_greeting: ENERGY_PER_MESSAGE })
  const scopeOf = (text: string): Scope => (text === 'SIM' ? 'SIM' : 'ORDINARY')
  get('/chat/companion/setting', { query: { scope: 'text', model_id: 'id' } }, ({ user, query }) =>
    describe(companies.of(user, scopeOf(query.scope), query.model_id)),
  )
  put(
    '/chat/companion/setting',
    {
      body: {
        scope: 'text',
        model_id: 'id',
        real_time: 'bool?',
        morning_enabled: 'bool?',
        morning_time: 'text?',
        night_enabled: 'bool?',
        night_time: 'text?',
      },
    },
    ({ user, body: { scope, model_id, ...changes } }) => {
      // Both times are tested before anything is stored, so one bad time leaves the whole setting
      // as it was. The ends, 05:00 and 23:30, are allowed.
      for (const time of [changes.morning_time, changes.night_time])
        if (time !== undefined && !(time >= '05:00' && time <= '23:30')) throw refuse(400, '这个时间不发问候')
      // Fields left out must not reach Object.assign, which would overwrite stored values with
      // undefined.
      const given = Object.entries(changes).filter(([, value]) => value !== undefined)
      const company = companies.of(user, scopeOf(scope), model_id)
      Object.assign(company.setting, Object.fromEntries(given))
      beginRounds()
      return describe(company)
    },
  )

  const describeProactive = ({ proactive }: Company) => {
    const { enabled, frequencyCode, pausedReason, nextAt } = proactive
    return {
      enabled,
      frequency_code: frequencyCode,
      frequency_label: `每天约 ${FREQUENCIES[frequencyCode]} 次`,
      energy_per_message: ENERGY_PER_MESSAGE,
      paused_reason: pausedReason,
      next_send_time: enabled && nextAt ? writeChinaTime(nextAt) : undefined,
    }
  }
  function changeProactive(company: Company, enabled: boolean, frequencyCode: string) {
    if (!FREQUENCIES[frequencyCode]) throw refuse(400, '没有这个频率', { wrong: 'unknown frequency' })
    const { proactive } = company
    // the first one comes soon, so that the user sees what was switched on
    const nextAt = proactive.enabled ? proactive.nextAt : now() + MINUTE
    // If it was already on, the planned time stays, so a new frequency takes effect only after the
    // next message. Any change clears the reason for an earlier pause.
    Object.assign(proactive, { enabled, frequencyCode, nextAt, pausedReason: undefined })
    beginRounds()
    return describeProactive(company)
  }
  const ofAgent = { query: { model_id: 'id' } } as const
  get('/chat/proactive/setting', ofAgent, ({ user, query }) =>
    describeProactive(companies.of(user, 'ORDINARY', query.model_id)),
  )
  put(
    '/chat/proactive/setting',
    { body: { model_id: 'id', enabled: 'bool', frequency_code: 'text' } },
    ({ user, body }) =>
      changeProactive(companies.of(user, 'ORDINARY', body.model_id), body.enabled, body.frequency_code),
  )
  get('/deziv/proactive/setting', ofAgent, ({ user, query }) =>
    describeProactive(companies.of(user, 'SIM', query.model_id)),
  )
  put(
    '/deziv/proactive/setting',
    { body: { modelId: 'id', enabled: 'bool', frequencyCode: 'text' } },
    ({ user, body }) => changeProactive(companies.of(user, 'SIM', body.modelId), body.enabled, body.frequencyCode),
  )

  const constraints = remember({ conversation_constraint: '' })
  get('/message/conversation-constraint', { query: { model_id: 'id' } }, ({ user, query }) =>
    constraints(user.id, query.model_id),
  )
  // The text is cut to 200 characters by spreading it into code points, so an emoji made of a
  // surrogate pair isn't split in half. Leaving the text out clears the constraint.
  put(
    '/message/conversation-constraint',
    { body: { model_id: 'id', conversation_constraint: 'text?' } },
    ({ user, body }) =>
      Object.assign(constraints(user.id, body.model_id), {
        conversation_constraint: [...(body.conversation_constraint ?? '')].slice(0, 200).join(''),
      }),
  )
}
