import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { agentPersonaOf, setAgentPersona } from '../../shared/agentPersonas'
import type { Person, Persona } from '../../world/records'

const DRAFT = {
  body: { title: 'text', persona_name: 'text', persona_sex: 'text', persona_prompt: 'text', poke_text: 'text?' },
} as const

export default function addPersonas({ get, post, put, delete: remove, state, now }: Service) {
  const find = ({ personas }: Person, id = ''): Persona => {
    const persona = personas.find((one) => one.id === id)
    if (!persona) throw refuse(404, '人设不存在')
    return persona
  }

  get('/user/personas', ({ user }) => user.personas)

  post('/user/personas', DRAFT, ({ user, body: { poke_text = '', ...body } }) => {
    const list = user.personas
    if (list.length >= 20) throw refuse(400, '最多保存 20 份人设')
    const persona = { id: state.nextId(), ...body, poke_text, is_active: list.length === 0 }
    list.push(persona)
    if (persona.is_active) user.personaSince = now()
    return persona
  })

  put('/user/personas/:id', DRAFT, ({ user, params, body: { poke_text = '', ...body } }) => {
    const persona = find(user, params.id)
    if (persona.is_active) user.personaSince = now()
    return Object.assign(persona, body, { poke_text })
  })

  remove('/user/personas/:id', ({ user, params }) => {
    const list = user.personas
    list.splice(list.indexOf(find(user, params.id)), 1)
    const [first] = list
    if (first && !list.some(({ is_active }) => is_active)) {
      first.is_active = true
      user.personaSince = now()
    }
    return list
  })

  post('/user/personas/:id/activate', ({ user, params }) => {
    const chosen = find(user, params.id)
    for (const persona of user.personas) persona.is_active = persona === chosen
    user.personaSince = now()
    return chosen
  })

  get('/model/getModelSettingWithUser', { query: { model_id: 'id' } }, ({ user, query }) => {
    const persona = agentPersonaOf(state, user, query.model_id)
    return persona && { ...persona, global_sex_overridden: persona.global_sex !== '' }
  })

  const setting = {
    body: { model_id: 'id', global_name: 'text?', global_sex: 'text?', global_prompt: 'text?', persona_source: 'text' },
  } as const
  post('/model/editUserModelSetting', setting, ({ user, body }) => {
    const { model_id, global_name = '', global_sex = '', global_prompt = '', persona_source } = body
    if (!['', '男', '女', '其他'].includes(global_sex))
      throw refuse(400, '性别格式错误', { wrong: `"${global_sex}" is no sex` })
    setAgentPersona(state, user, model_id, { global_name, global_sex, global_prompt, persona_source, since: now() })
  })
}
