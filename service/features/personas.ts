/*
 * Keeps each user's personas, and their settings for each agent, in two maps that last as long as
 * the service. The persona routes work on the list from personasOf, and those that take an id use
 * find, which refuses an unknown one before anything changes. At most one persona of a list is
 * active: the first one saved starts so, and the activate route moves the mark.
 */
import { refuse } from '../answers'
import type { Service } from '../server'

interface Persona {
  id: string
  title: string
  persona_name: string
  persona_sex: string
  persona_prompt: string
  poke_text: string
  is_active: boolean
}

interface AgentSetting {
  global_name: string
  global_sex: string
  global_prompt: string
  persona_source: string
}

const DRAFT = {
  body: { title: 'text', persona_name: 'text', persona_sex: 'text', persona_prompt: 'text', poke_text: 'text?' },
} as const

/** Who people are to their agents. */
export default function addPersonas({ get, post, put, delete: remove, state }: Service) {
  const personas = new Map<string, Persona[]>()
  const personasOf = (userId: string): Persona[] => {
    // Copies the samples one by one, because editing and activating change the objects in place
    // and would otherwise alter FIRST.
    const known = personas.get(userId) ?? (userId === '20001' ? FIRST.map((one) => ({ ...one })) : [])
    personas.set(userId, known)
    return known
  }
  const find = (userId: string, id = ''): Persona => {
    const persona = personasOf(userId).find((one) => one.id === id)
    if (!persona) throw refuse(404, '人设不存在')
    return persona
  }

  get('/user/personas', ({ user }) => personasOf(user.id))

  post('/user/personas', DRAFT, ({ user, body: { poke_text = '', ...body } }) => {
    const list = personasOf(user.id)
    if (list.length >= 20) throw refuse(400, '最多保存 20 份人设')
    // is_active depends on the list alone: a persona saved to an empty list is active, and later
    // ones wait for the activate route.
    const persona = { id: state.nextId(), ...body, poke_text, is_active: list.length === 0 }
    list.push(persona)
    return persona
  })

  // Object.assign changes the stored object itself, so id and is_active survive the edit. A
  // poke_text that is left out becomes empty.
  put('/user/personas/:id', DRAFT, ({ user, params, body: { poke_text = '', ...body } }) =>
    Object.assign(find(user.id, params.id), body, { poke_text }),
  )

  remove('/user/personas/:id', ({ user, params }) => {
    const list = personasOf(user.id)
    // find throws before splice is called, so indexOf cannot give -1, which would remove the last
    // persona.
    list.splice(list.indexOf(find(user.id, params.id)), 1)
    return list
  })

  post('/user/personas/:id/activate', ({ user, params }) => {
    const chosen = find(user.id, params.id)
    for (const persona of personasOf(user.id)) persona.is_active = persona === chosen
    return chosen
  })

  /** By person and agent. */
  const settings = new Map<string, AgentSetting>()

  get('/model/getModelSettingWithUser', { query: { model_id: 'id' } }, ({ user, query }) => {
    const setting = settings.get(`${user.id} ${query.model_id}`)
    // Without a saved setting the answer is undefined. An empty global_sex means that nothing is
    // overridden, so '' gives false and '女' gives true.
    return setting && { ...setting, global_sex_overridden: setting.global_sex !== '' }
  })

  const setting = {
    body: { model_id: 'id', global_name: 'text?', global_sex: 'text?', global_prompt: 'text?', persona_source: 'text' },
  } as const
  post('/model/editUserModelSetting', setting, ({ user, body }) => {
    const { model_id, global_name = '', global_sex = '', global_prompt = '', persona_source } = body
    if (!['', '男', '女', '其他'].includes(global_sex))
      throw refuse(400, '性别格式错误', { wrong: `"${global_sex}" is no sex` })
    // Replaces the whole setting, so an optional field that is left out loses its earlier value.
    settings.set(`${user.id} ${model_id}`, { global_name, global_sex, global_prompt, persona_source })
  })
}

const FIRST: readonly Persona[] = [
  {
    id: '61001',
    title: '现实中的我',
    persona_name: '阿遥',
    persona_sex: 'female',
    persona_prompt: '插画师，一个人住在海边的城市。怕打雷，喜欢走很远的路去买一杯豆浆。',
    poke_text: '敲了敲你的窗',
    is_active: true,
  },
  {
    id: '61002',
    title: '校园设定',
    persona_name: '林知遥',
    persona_sex: '女',
    persona_prompt: '高二转学生，坐在靠窗最后一排，数学很好，不爱说话。',
    poke_text: '',
    is_active: false,
  },
  {
    id: '61003',
    title: '江湖客',
    persona_name: '沈无归',
    persona_sex: 'other',
    persona_prompt: '退隐的镖师，如今在渡口开一间小酒馆，谁问起从前都只笑笑。',
    poke_text: '把酒碗推了过来',
    is_active: false,
  },
]
