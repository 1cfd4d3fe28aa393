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

interface Proactive {
  enabled: boolean
  frequency_code: string
  paused_reason?: string
  /** The first one comes soon, so that the user sees what was switched on. */
  nextAt?: number
}

/** How an agent keeps company: greetings, messages of its own accord, and what it should keep in mind. */
export default function addCompanion({ get, put, state, now, push }: Service) {
  const speech = agentWords({ state, now })
  const companies = companyIn(state)
  const remember = <T extends object>(first: T) => {
    const known = new Map<string, T>()
    return (...names: string[]) => {
      const key = names.join('|')
      const record = known.get(key) ?? { ...first }
      known.set(key, record)
      return record
    }
  }

  /** Writes without being asked; false when the user can't pay for it. */
  function write({ user, scope, agentId }: Omit<Company, 'setting'>, occasion?: Occasion): boolean {
    if (user.purse.energy < ENERGY_PER_MESSAGE) return false
    const agent = state.agentFor(user.id, agentId)
    const talk = scope === 'SIM' ? state.phone.friendOf(user.id, agentId) : state.chatOf(user.id, agentId)
    const content = speech.say(user, agent, talk.messages, { occasion })
    user.purse.pay('energy', ENERGY_PER_MESSAGE, '智能体主动消息')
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
      talk.unread += 1
      const sender = { model_id: agentId, sender_name: agent.name, avatar: agent.avatarUrl }
      push(user.id, { type: 'chat_message', ...sender, content })
    }
    return true
  }

  /** Since the last round; a greeting whose hour has long passed isn't made up for. */
  let lookedAt = now()
  const isDue = (clock: string) => {
    const at = Date.parse(`${writeChinaTime(now()).slice(0, 10)}T${clock}:00+08:00`)
    return at > lookedAt && at <= now() && now() - at < 60 * MINUTE
  }
  function writeDue() {
    for (const company of companies.all()) {
      const { morning_enabled, morning_time, night_enabled, night_time } = company.setting
      if (morning_enabled && isDue(morning_time)) write(company, 'morning')
      if (night_enabled && isDue(night_time)) write(company, 'night')
    }
    for (const { setting, user, agentId } of proactives.values()) {
      if (!setting.enabled || (setting.nextAt ?? Infinity) > now()) continue
      setting.nextAt = now() + DAY / (FREQUENCIES[setting.frequency_code] ?? 1)
      if (!state.phone.friendsOf(user.id).some(({ agent }) => agent.id === agentId)) setting.enabled = false
      else if (!write({ user, agentId, scope: 'SIM' }))
        Object.assign(setting, { enabled: false, paused_reason: '能量不足，已自动暂停' })
    }
    lookedAt = now()
  }
  let rounds: NodeJS.Timeout | undefined
  /** Nobody looks before the first one wants to be written to. */
  const beginRounds = () => {
    if (!rounds) lookedAt = now()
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
      for (const time of [changes.morning_time, changes.night_time])
        if (time !== undefined && !(time >= '05:00' && time <= '23:30')) throw refuse(400, '这个时间不发问候')
      const given = Object.entries(changes).filter(([, value]) => value !== undefined)
      const company = companies.of(user, scopeOf(scope), model_id)
      Object.assign(company.setting, Object.fromEntries(given))
      beginRounds()
      return describe(company)
    },
  )

  const proactives = new Map<string, { user: Person; agentId: string; setting: Proactive }>()
  const proactive = (user: Person, agentId: string): Proactive => {
    const key = `${user.id} ${state.phone.friendshipOf(user.id, agentId)} ${agentId}`
    const known = proactives.get(key) ?? { user, agentId, setting: { enabled: false, frequency_code: 'BALANCED' } }
    proactives.set(key, known)
    return known.setting
  }
  const describeProactive = ({ nextAt, ...setting }: Proactive) => ({
    ...setting,
    frequency_label: `每天约 ${FREQUENCIES[setting.frequency_code]} 次`,
    energy_per_message: ENERGY_PER_MESSAGE,
    next_send_time: setting.enabled && nextAt ? writeChinaTime(nextAt) : undefined,
  })
  get('/chat/proactive/setting', { query: { model_id: 'id' } }, ({ user, query }) =>
    describeProactive(proactive(user, query.model_id)),
  )
  put(
    '/chat/proactive/setting',
    { body: { model_id: 'id', enabled: 'bool', frequency_code: 'text' } },
    ({ user, body: { model_id, ...setting } }) => {
      if (!FREQUENCIES[setting.frequency_code]) throw refuse(400, '没有这个频率', { wrong: 'unknown frequency' })
      const known = proactive(user, model_id)
      const nextAt = known.enabled ? known.nextAt : now() + MINUTE
      beginRounds()
      return describeProactive(Object.assign(known, setting, { nextAt, paused_reason: undefined }))
    },
  )

  const constraints = remember({ conversation_constraint: '' })
  get('/message/conversation-constraint', { query: { model_id: 'id' } }, ({ user, query }) =>
    constraints(user.id, query.model_id),
  )
  put(
    '/message/conversation-constraint',
    { body: { model_id: 'id', conversation_constraint: 'text?' } },
    ({ user, body }) =>
      Object.assign(constraints(user.id, body.model_id), {
        conversation_constraint: [...(body.conversation_constraint ?? '')].slice(0, 200).join(''),
      }),
  )
}
