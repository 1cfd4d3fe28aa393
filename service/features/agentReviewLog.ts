/*
 * Keeps a log of rejections and appeals for each agent and shows it to the agent's author. Both
 * routes check ownership first and then reach the log through logOf, which creates it on first use
 * and keeps it in memory, so it lasts as long as the process does.
 */
import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../http/answers'
import type { Service } from '../server'
import type { Agent } from '../world/records'

interface LogEntry {
  type: 'reject' | 'appeal'
  content: string
  at: number
}

const HOUR = 3_600_000

/** Why agents were turned down, and what their authors say to that. */
export default function addAgentReviewLog({ get, post, state, now }: Service) {
  const startedAt = now()
  const logs = new Map<string, LogEntry[]>()
  const logOf = (agent: Agent): LogEntry[] => {
    const known = logs.get(agent.id)
    if (known) return known
    const log: LogEntry[] = []
    if (agent.status === 'REJECTED')
      log.push(
        { type: 'reject', content: 'AI审核未通过：介绍里出现了联系方式', at: startedAt - 50 * HOUR },
        { type: 'appeal', content: '那是船票上的编号，不是电话。', at: startedAt - 49 * HOUR },
        { type: 'reject', content: '头像里的人物看起来未成年，请更换头像后重新提交。', at: startedAt - 3 * HOUR },
      )
    logs.set(agent.id, log)
    return log
  }
  // An unknown id gives an undefined author, which differs from the user's id, so missing agents
  // and other people's agents are refused alike.
  const ownAgent = (id: string, userId: string) => {
    const agent = state.agents.get(id)
    if (agent?.authorId !== userId) throw refuse(403, '只能查看自己的智能体')
    return agent
  }

  get('/model/getAuditList', { query: { model_id: 'id' } }, ({ user, query }) =>
    logOf(ownAgent(query.model_id, user.id)).map(({ type, content, at }, place) => ({
      id: place + 1,
      type,
      content,
      order: place + 1,
      create_time: writeChinaTime(at),
    })),
  )

  post('/model/submitAudit', { body: { model_id: 'id', content: 'text' } }, ({ user, body }) => {
    const agent = ownAgent(body.model_id, user.id)
    // The log has to be touched before the status changes: logOf fills a new log only while the
    // agent is still REJECTED.
    logOf(agent).push({ type: 'appeal', content: body.content, at: now() })
    agent.status = 'REVIEWING'
  })
}
