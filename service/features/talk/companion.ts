/*
 * Stores how an agent contacts the user unasked: greetings at set times, messages at a chosen
 * frequency, and a constraint text for the conversation. Greeting and frequency settings live in a
 * `Company`, found by user, scope and agent, and each change to them ends with `beginRounds`.
 * Ordinary chats and the `SIM` scope have separate addresses for the frequency but share
 * `changeProactive`. The constraints are kept apart, in a map of this function.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { type Company, companyIn, FREQUENCIES, type Scope } from '../../shared/company'
import { ENERGY_PER_MESSAGE, writeUnasked } from '../../shared/talk/unaskedMessages'
import type { Person } from '../../world/records'

const MINUTE = 60_000

/** How an agent keeps the user company: with greetings, and with messages on its own. */
export default function addCompanion(service: Service) {
  const { get, put, state, now } = service
  const companies = companyIn(state)
  const beginRounds = writeUnasked(service)

  const describe = ({ setting }: Company) => ({ ...setting, energy_per_greeting: ENERGY_PER_MESSAGE })
  // Any text other than `SIM` falls back to the ordinary scope instead of being refused.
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
      // Comparing as text works because times written as HH:MM with leading zeros sort like clock
      // times. 05:00 and 23:30 are accepted, 04:59 and 23:31 are refused. Both times are tested
      // before anything changes, so one bad time discards the whole request.
      for (const time of [changes.morning_time, changes.night_time])
        if (time !== undefined && !(time >= '05:00' && time <= '23:30')) throw refuse(400, '这个时间不发问候')
      // Drops the fields that were not sent. Otherwise `Object.assign` would overwrite saved
      // settings with undefined; a sent `false` is kept.
      const given = Object.entries(changes).filter(([, value]) => value !== undefined)
      const company = companies.of(user, scopeOf(scope), model_id)
      Object.assign(company.setting, Object.fromEntries(given))
      beginRounds()
      return describe(company)
    },
  )

  // A next send time is given just while the messages are enabled and one is planned, so a
  // leftover time does not show after switching off.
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
  // Refuses an unknown frequency before touching the company. Every accepted change also clears
  // the reason for a pause.
  function changeProactive(company: Company, enabled: boolean, frequencyCode: string) {
    if (!FREQUENCIES[frequencyCode]) throw refuse(400, '没有这个频率', { wrong: 'unknown frequency' })
    const { proactive } = company
    // the first message comes soon, so that the user sees the effect of the setting
    const nextAt = proactive.enabled ? proactive.nextAt : now() + MINUTE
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
  // Takes camelCase field names, unlike the ordinary address, and works on the `SIM` company of
  // the same agent.
  put(
    '/deziv/proactive/setting',
    { body: { modelId: 'id', enabled: 'bool', frequencyCode: 'text' } },
    ({ user, body }) => changeProactive(companies.of(user, 'SIM', body.modelId), body.enabled, body.frequencyCode),
  )

  // Keyed by user id and agent id with a space between them, so each user has a separate text for
  // each agent.
  const constraints = new Map<string, string>()
  const describeConstraint = ({ id }: Person, agentId: string) => ({
    conversation_constraint: constraints.get(`${id} ${agentId}`) ?? '',
  })
  get('/message/conversation-constraint', ofAgent, ({ user, query }) => describeConstraint(user, query.model_id))
  put(
    '/message/conversation-constraint',
    { body: { model_id: 'id', conversation_constraint: 'text?' } },
    ({ user, body: { model_id, conversation_constraint = '' } }) => {
      // Spreading splits the text by code points, so the cut at 200 cannot break an emoji's
      // surrogate pair in half. Longer text is shortened without an error.
      constraints.set(`${user.id} ${model_id}`, [...conversation_constraint].slice(0, 200).join(''))
      return describeConstraint(user, model_id)
    },
  )
}
