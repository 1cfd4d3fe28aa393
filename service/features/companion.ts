import { refuse } from '../http/answers'
import type { Service } from '../server'
import type { Person } from '../world/records'

const ENERGY_PER_MESSAGE = 2

const FREQUENCIES: Record<string, string> = {
  RELAXED: '每天约 1 次',
  BALANCED: '每天约 2 次',
  CLOSE: '每天约 4 次',
}

/** How an agent keeps company: greetings, messages of its own accord, and what it should keep in mind. */
export default function addCompanion({ get, put, state }: Service) {
  const remember = <T extends object>(first: T) => {
    const known = new Map<string, T>()
    return (...names: string[]) => {
      const key = names.join('|')
      const record = known.get(key) ?? { ...first }
      known.set(key, record)
      return record
    }
  }

  const companion = remember({
    real_time: false,
    morning_enabled: false,
    morning_time: '08:00',
    night_enabled: false,
    night_time: '22:30',
  })
  /** The chat and the messenger have settings of their own; those of the messenger end with the friendship. */
  const companionOf = ({ id }: Person, scope: string, agentId: string) =>
    companion(id, scope, agentId, scope === 'SIM' ? state.phone.friendshipOf(id, agentId) : '')
  const describe = (setting: object) => ({ ...setting, energy_per_greeting: ENERGY_PER_MESSAGE })

  get('/chat/companion/setting', { query: { scope: 'text', model_id: 'id' } }, ({ user, query }) =>
    describe(companionOf(user, query.scope, query.model_id)),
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
      return describe(Object.assign(companionOf(user, scope, model_id), Object.fromEntries(given)))
    },
  )

  const proactive = remember({ enabled: false, frequency_code: 'BALANCED' })
  const describeProactive = (setting: { frequency_code: string }) => ({
    ...setting,
    frequency_label: FREQUENCIES[setting.frequency_code],
    energy_per_message: ENERGY_PER_MESSAGE,
  })
  get('/chat/proactive/setting', { query: { model_id: 'id' } }, ({ user, query }) =>
    describeProactive(proactive(user.id, query.model_id)),
  )
  put(
    '/chat/proactive/setting',
    { body: { model_id: 'id', enabled: 'bool', frequency_code: 'text' } },
    ({ user, body: { model_id, ...setting } }) => {
      if (!FREQUENCIES[setting.frequency_code]) throw refuse(400, '没有这个频率', { wrong: 'unknown frequency' })
      return describeProactive(Object.assign(proactive(user.id, model_id), setting))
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
