import { type JsonObject, readObjectList } from '@/core/json'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import type { Agent } from '../../world/records'

const MOST_RULES = 20

/** The rule of 林惊蛰 turns her status marks into a line in brackets. Send her "#状态" to try it out. */
const SAMPLE: JsonObject = {
  scriptName: '状态栏',
  findRegex: '<status>([\\s\\S]*?)</status>',
  regexFlags: 'g',
  replaceWith: '【{{1}}】',
  applyToAi: true,
  applyToUser: false,
  applyPhase: 'DISPLAY',
  enabled: true,
}

/** The authors' rules for how their agents' texts are displayed. */
export default function addDisplayRules({ state, get, put }: Service) {
  const findAgent = (id: string): Agent => {
    const agent = state.agents.get(id)
    if (!agent) throw refuse(404, '智能体不存在')
    return agent
  }
  const rulesOf = (agent: Agent) => agent.displayRules ?? (agent.name === '林惊蛰' ? [SAMPLE] : [])

  get('/agent/display-regex/active', { query: { model_id: 'id' } }, ({ query }) =>
    rulesOf(findAgent(query.model_id)).filter(({ enabled }) => enabled !== false),
  )
  get('/agent/display-regex', { query: { model_id: 'id' } }, ({ query }) => rulesOf(findAgent(query.model_id)))

  put('/agent/display-regex', { body: { model_id: 'id', scripts: 'list' } }, ({ user, body }) => {
    const agent = findAgent(body.model_id)
    if (agent.authorId !== user.id) throw refuse(403, '只能修改自己的智能体')
    if (body.scripts.length > MOST_RULES) throw refuse(400, `最多 ${MOST_RULES} 条规则`)
    agent.displayRules = readObjectList(body.scripts, (script) => script)
    return agent.displayRules
  })
}
