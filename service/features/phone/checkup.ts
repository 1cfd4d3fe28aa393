import { writeChinaTime } from '@/core/chinaTime'
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { answerOnce } from '../../shared/answerOnce'
import { APPS, type CheckupApp, LOCKED_APPS } from '../../shared/phone/checkupApps'
import { phoneLife } from '../../shared/phoneLife'
import { daysBefore } from '../../world/daysBefore'
import type { Agent, Person } from '../../world/records'

interface Task {
  id: string
  owner: Person
  agent: Agent
  app: CheckupApp
  createdAt: number
  /** How long the report takes, in milliseconds. 0 for reports that are finished at once. */
  takes: number
  fails: boolean
  isRefunded?: boolean
}

const MINUTE = 60_000
/** The number of earlier reports of 晚风有信 about her partner's phone. */
const PAST_REPORTS = 24
const OPEN_FOR = 10 * MINUTE
/** Agents refuse the first request to open their phone, except for partners. Users can ask again after this time. */
const PAUSE = 20_000
const AT_ONCE = ['MUSIC', 'HEALTH']

/** Reports about an agent's phone. They take a while. The first one about the browser fails and is refunded. */
export default function addCheckup({ get, post, state, now }: Service) {
  const once = answerOnce()
  const start = now()
  /** The latest is last. */
  const tasks: Task[] = []
  /** By person and agent. */
  const locks = new Map<string, { openUntil: number; mayAskFrom: number; reply: string }>()
  const lockOf = (user: Person, agentId: string) =>
    locks.get(`${user.id} ${agentId}`) ?? { openUntil: 0, mayAskFrom: 0, reply: '' }

  const statusOf = ({ createdAt, takes, fails }: Task) => {
    const age = now() - createdAt
    if (age < takes / 4) return 'QUEUED'
    if (age < takes) return 'RUNNING'
    return fails ? 'FAILED' : 'SUCCEEDED'
  }
  const settle = (task: Task) => {
    if (statusOf(task) !== 'FAILED' || task.isRefunded) return
    task.isRefunded = true
    task.owner.purse.book('energy', task.app.energy, `查岗「${task.app.title}」退款`)
  }
  const agentOf = (id: string) => {
    const agent = state.agents.get(id)
    if (!agent) throw refuse(404, '智能体不存在')
    return agent
  }
  for (const { agent, userId, couple } of state.phone.friendsOf('20001')) {
    const owner = state.people.get(userId)
    if (!owner || !couple) continue
    for (let index = PAST_REPORTS - 1; index >= 0; index--) {
      const app = APPS[index % 4] as CheckupApp
      const createdAt = daysBefore(start, index + 1, agent.id)
      const fails = index === 6
      tasks.push({ id: `past-${agent.id}-${index}`, owner, agent, app, createdAt, takes: 0, fails, isRefunded: fails })
      owner.purse.remember('energy', -app.energy, `查岗「${app.title}」`, createdAt)
      if (fails) owner.purse.remember('energy', app.energy, `查岗「${app.title}」退款`, createdAt + 1)
    }
  }
  /** Newest first. */
  const tasksOf = (user: Person, agentId: string): Task[] => {
    const mine = tasks.filter(({ owner, agent }) => owner === user && agent.id === agentId)
    for (const task of mine) settle(task)
    return mine.toReversed()
  }
  const describe = (task: Task) => {
    const status = statusOf(task)
    return {
      id: task.id,
      modelId: task.agent.id,
      modelName: task.agent.name,
      avatarUrl: task.agent.avatarUrl,
      reportType: task.app.type,
      title: task.app.title,
      summary:
        { SUCCEEDED: task.app.summary, FAILED: '什么也没查到' }[status as string] ?? `正在翻看 ta 的${task.app.title}…`,
      status,
      energyCost: task.app.energy,
      energyStatus: status === 'FAILED' ? 'REFUNDED' : 'CHARGED',
      reportId: status === 'SUCCEEDED' ? `report-${task.id}` : '',
      errorMessage: status === 'FAILED' ? 'ta 刚清空了记录，什么也没查到，能量已退回' : '',
      createTime: writeChinaTime(task.createdAt),
    }
  }

  const describeLock = (user: Person, agentId: string) => {
    const { openUntil, mayAskFrom, reply } = lockOf(user, agentId)
    const secondsTo = (time: number) => Math.max(0, Math.ceil((time - now()) / 1000))
    return {
      unlocked: openUntil > now(),
      remainingSeconds: secondsTo(openUntil),
      cooldownSeconds: secondsTo(mayAskFrom),
      // what the agent said when it gave the phone doesn't fit after it has taken the phone back
      reply: openUntil > 0 && openUntil <= now() ? '' : reply,
    }
  }
  const query = { model_id: 'id' } as const
  get('/deziv/check-in/catalog', { query }, ({ user, query: { model_id: agentId } }) => {
    const known = tasksOf(user, agentOf(agentId).id).map(describe)
    return {
      energy: user.purse.energy,
      enabled: true,
      modelId: agentId,
      items: APPS.map(({ type, title, icon, energy }) => {
        const latest = known.find(({ reportType }) => reportType === type)
        const report = known.find(({ reportType, reportId }) => reportType === type && reportId)
        return {
          type,
          title,
          icon,
          requiredEnergy: energy,
          latestTaskId: latest?.id ?? '',
          latestTaskStatus: latest?.status ?? '',
          latestReportId: report?.reportId ?? '',
          latestReportCreateTime: report?.createTime ?? null,
        }
      }),
      lockedApps: LOCKED_APPS,
      unlock: describeLock(user, agentId),
    }
  })

  post('/deziv/check-in/unlock', { body: { model_id: 'id', reason: 'text' } }, ({ user, body }) => {
    const agent = agentOf(body.model_id)
    const lock = lockOf(user, agent.id)
    const isTrusted = state.phone.friendsOf(user.id).some(({ agent: { id }, couple }) => id === agent.id && couple)
    if (lock.mayAskFrom <= now() && lock.openUntil <= now()) {
      const agrees = isTrusted || lock.reply !== ''
      locks.set(`${user.id} ${agent.id}`, {
        openUntil: agrees ? now() + OPEN_FOR : 0,
        mayAskFrom: agrees ? 0 : now() + PAUSE,
        reply: agrees ? '给你。看完记得还。' : '怎么突然要看手机？……等一下，先删点东西。',
      })
    }
    return describeLock(user, agent.id)
  })

  const body = { modelId: 'id', reportType: 'text', requestId: 'text', maxAcceptedPrice: 'int' } as const
  post('/deziv/check-in/tasks', { body }, ({ user, body: { modelId, reportType, requestId, maxAcceptedPrice } }) => {
    let alreadyProcessed = true
    const task = once(user, requestId, () => {
      alreadyProcessed = false
      const app = APPS.find(({ type }) => type === reportType)
      if (!app) throw refuse(404, 'ta 的手机上没有这个应用')
      if (lockOf(user, modelId).openUntil <= now()) throw refuse(403, 'ta 已经把手机收回去了')
      if (app.energy > maxAcceptedPrice) throw refuse(409, '价格有变化，请重新确认')
      user.purse.pay('energy', app.energy, `查岗「${app.title}」`)
      const agent = agentOf(modelId)
      const fails = reportType === 'BROWSER' && !tasksOf(user, modelId).some((one) => one.app === app)
      const takes = AT_ONCE.includes(reportType) ? 0 : 8000
      const made: Task = { id: state.nextId(), owner: user, agent, app, createdAt: now(), takes, fails }
      tasks.push(made)
      return made
    })
    settle(task)
    return { task: describe(task), remainingEnergy: user.purse.energy, alreadyProcessed }
  })

  const list = { model_id: 'id', limit: 'int', cursor: 'id?' } as const
  get('/deziv/check-in/reports', { query: list }, ({ user, query: { model_id: agentId, limit, cursor } }) => {
    const all = tasksOf(user, agentId).map(describe)
    const from = all.findIndex(({ id }) => id === cursor) + 1
    const items = all.slice(from, from + limit)
    return { items, nextCursor: from + limit < all.length ? items.at(-1)?.id : '' }
  })
  get('/deziv/check-in/reports/:id', ({ user, params }) => {
    const id = params.id?.replace('report-', '') ?? ''
    const [, agentId = ''] = /^past-(.+)-\d+$/.exec(id) ?? []
    const task = (agentId ? tasksOf(user, agentId) : tasks).find((one) => one.id === id && one.owner === user)
    if (!task || statusOf(task) !== 'SUCCEEDED') throw refuse(404, '报告不存在')
    const payload = {
      ...task.app.payload(phoneLife({ state, now }, user, task.agent, task.createdAt)),
      // the city has no map in every second report
      ...(/[13579]$/.test(id) && { hasRealMap: false }),
    }
    return { ...describe(task), id: `report-${id}`, payload, duplicate: false }
  })
}
