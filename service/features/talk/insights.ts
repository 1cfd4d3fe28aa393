import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { answerOnce } from '../../shared/answerOnce'
import { phoneLife } from '../../shared/phoneLife'
import { type FreeFeature, giveBackFreeTurn, priceOfTurn } from '../../shared/talk/freeTurns'
import { writeInsight } from '../../shared/talk/insightTexts'
import { writePhoneSnapshot } from '../../shared/talk/phoneSnapshot'
import { type DeskTask, openTaskDesk } from '../../shared/taskDesk'
import type { Person } from '../../world/records'

interface Piece {
  readonly agentId: string
  readonly feature: FreeFeature
}

const FEATURES: Record<string, FreeFeature> = {
  PHONE_INSPECTION: 'phoneInspection',
  IMPRESSION: 'impression',
  DIARY: 'diary',
  CONVERSATION_STORY: 'conversationStory',
}
const wireOf = (feature: FreeFeature) => Object.entries(FEATURES).find(([, name]) => name === feature)?.[0] ?? ''

/** The number of messages that a chat needs before the agent can write this. */
const LINES_NEEDED: Record<FreeFeature, number> = {
  phoneInspection: 0,
  impression: 30,
  diary: 30,
  conversationStory: 50,
}

/** How long a piece takes, in milliseconds. */
const WRITING = 10_000

const PAST: readonly [agentId: string, feature: FreeFeature, daysAgo: number][] = [
  ['10010', 'conversationStory', 5],
  ['10002', 'phoneInspection', 4],
  ['gone', 'diary', 3],
  ['10006', 'impression', 2],
  ['10001', 'diary', 1],
]

/** What agents write about the user, and what is on their phones. The first use of each feature is free. */
export default function addInsights(service: Service) {
  const { get, post, push, state } = service
  const once = answerOnce()
  const desk = openTaskDesk<Piece>(service, {
    reason: '后台生成',
    takes: WRITING,
    // agents that were deleted can't write anything
    fails: ({ agentId }) => !state.agents.has(agentId),
    onRefund: ({ owner, cost, details }) => void (cost === 0 && giveBackFreeTurn(owner, details.feature)),
  })
  const first = state.people.get('20001')
  for (const [agentId, feature, daysAgo] of PAST)
    if (first) desk.addPast(first, `${agentId} ${feature}`, { agentId, feature }, priceOfTurn(first, feature), daysAgo)

  const describeAgent = ({ details }: DeskTask<Piece>) => {
    const agent = state.agents.get(details.agentId)
    return { modelId: details.agentId, modelName: agent?.name ?? '已下架的角色', avatarUrl: agent?.avatarUrl ?? '' }
  }
  const resultIdOf = (task: DeskTask<Piece>) => (desk.statusOf(task) === 'SUCCEEDED' ? `result-${task.id}` : null)
  const describeTask = (task: DeskTask<Piece>) => {
    const isPhone = task.details.feature === 'phoneInspection'
    return {
      ...desk.describe(task),
      ...describeAgent(task),
      featureType: wireOf(task.details.feature),
      [isPhone ? 'snapshotId' : 'resultId']: resultIdOf(task),
      progressNote: desk.statusOf(task) === 'RUNNING' && !isPhone ? '正在重读你们说过的话' : null,
    }
  }
  const describeResult = (task: DeskTask<Piece>) => {
    const { agentId, feature } = task.details
    const agent = state.agents.get(agentId)
    const name = agent?.name ?? '我'
    const said = (state.findChat(task.owner.id, agentId)?.messages ?? [])
      .filter(({ from, text, createdAt }) => from === 'user' && text && createdAt <= task.createdAt)
      .map(({ text }) => text)
    return {
      id: `result-${task.id}`,
      ...describeAgent(task),
      energyCost: task.cost,
      createdAt: desk.describe(task).createTime,
      content:
        feature !== 'phoneInspection'
          ? writeInsight(feature, name, said)
          : // nothing is left of a deleted agent's phone
            agent && writePhoneSnapshot(phoneLife(service, task.owner, agent, task.createdAt), task.owner.name),
    }
  }

  /** Notifies the user, who may have left the page meanwhile. */
  const tellEnd = (task: DeskTask<Piece>) => {
    const status = desk.statusOf(task)
    // tests may use another clock, for which the task is still running
    if (desk.isActive(task)) return
    const kind = task.details.feature === 'phoneInspection' ? 'phone_inspection' : 'character_insight'
    push(task.owner.id, {
      type: `${kind}_${status === 'SUCCEEDED' ? 'completed' : 'failed'}`,
      ...describeAgent(task),
      featureType: wireOf(task.details.feature),
      resultId: resultIdOf(task),
    })
  }

  const placeOf = (agentId: string, feature: FreeFeature) => `${agentId} ${feature}`
  const orderPiece = (user: Person, agentId: string, feature: FreeFeature, requestId: string) => {
    const place = placeOf(agentId, feature)
    let isNew = false
    const task =
      desk.listOf(user, place).find(desk.isActive) ??
      once(user, requestId, () => {
        const needed = LINES_NEEDED[feature]
        if (state.agents.has(agentId) && (state.findChat(user.id, agentId)?.messages.length ?? 0) < needed)
          throw refuse(400, `聊满 ${needed} 句再来吧，现在能写的还太少`)
        isNew = true
        const ordered = desk.order(user, place, { agentId, feature }, priceOfTurn(user, feature))
        setTimeout(() => tellEnd(ordered), WRITING + 100).unref()
        return ordered
      })
    return { task: describeTask(task), alreadyProcessed: !isNew, remainingEnergy: user.purse.energy }
  }
  const findLatest = (user: Person, place: string) => {
    const done = desk.listOf(user, place).find((task) => desk.statusOf(task) === 'SUCCEEDED')
    return done ? describeResult(done) : null
  }
  const findResult = (user: Person, id: string | undefined) =>
    describeResult(desk.find(user, id?.replace('result-', '')))

  const insights = '/ai/character-insights'
  const kind = { query: { model_id: 'id', feature_type: 'text' } } as const
  const placeIn = (query: { model_id: string; feature_type: string }) =>
    placeOf(query.model_id, FEATURES[query.feature_type] ?? 'impression')
  post(
    `${insights}/tasks`,
    { body: { modelId: 'id', featureType: 'text', requestId: 'text' } },
    ({ user, body: { modelId, featureType, requestId } }) =>
      orderPiece(user, modelId, FEATURES[featureType] ?? 'impression', requestId),
  )
  get(`${insights}/tasks/current`, kind, ({ user, query }) => {
    const [task] = desk.listOf(user, placeIn(query))
    return task ? describeTask(task) : null
  })
  get(`${insights}/latest`, kind, ({ user, query }) => findLatest(user, placeIn(query)))
  get(`${insights}/tasks/:id`, ({ user, params }) => describeTask(desk.find(user, params.id)))
  get(`${insights}/results/:id`, ({ user, params }) => findResult(user, params.id))

  const phones = '/ai/phone-inspection'
  const agent = { query: { model_id: 'id' } } as const
  post(`${phones}/tasks`, { body: { modelId: 'id', requestId: 'text' } }, ({ user, body: { modelId, requestId } }) =>
    orderPiece(user, modelId, 'phoneInspection', requestId),
  )
  get(`${phones}/tasks/current`, agent, ({ user, query }) => {
    const [task] = desk.listOf(user, placeOf(query.model_id, 'phoneInspection'))
    return task ? describeTask(task) : null
  })
  get(`${phones}/latest`, agent, ({ user, query }) => findLatest(user, placeOf(query.model_id, 'phoneInspection')))
  get(`${phones}/tasks/:id`, ({ user, params }) => describeTask(desk.find(user, params.id)))
  get(`${phones}/results/:id`, ({ user, params }) => findResult(user, params.id))

  const paging = { feature_type: 'text?', page: 'int', page_size: 'int' } as const
  get('/ai/generated-archives', { query: paging }, ({ user, query }) => {
    const wanted = query.feature_type && FEATURES[query.feature_type]
    const all = desk.listOf(user).filter(({ details }) => !wanted || details.feature === wanted)
    const start = query.page * query.page_size
    return {
      items: all.slice(start, start + query.page_size).map((task) => {
        const { id, ...rest } = describeTask(task)
        return { ...rest, taskId: id, resultId: resultIdOf(task) }
      }),
      hasMore: all.length > start + query.page_size,
    }
  })
}
