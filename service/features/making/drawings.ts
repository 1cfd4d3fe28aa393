/*
 * Takes orders for drawings, lists them and cancels them. The task desk shared with other features
 * keeps the tasks and their status, and this code adds the prompt and, once a task has succeeded,
 * the picture's address. That address is computed from the task, so no picture is stored here.
 */
import type { Service } from '../../server'
import { answerOnce } from '../../shared/answerOnce'
import { PRICING } from '../../shared/languageModels'
import { type DeskTask, openTaskDesk } from '../../shared/taskDesk'

interface Drawing {
  readonly prompt: string
}

const PAGE_SIZE = 20

/**
 * Ordered from oldest to newest. The second contains the word that the fails test below looks for.
 */
const PAST = [
  '猫系男友，卫衣兜帽，慵懒表情，沙发上，暖光',
  '失败的草稿：雨夜的剑客',
  '银发狐耳少女，红白和服，樱花夜景，灯笼暖光，画风：二次元',
]

/** The stand-in draws pictures by their file names, so the name contains the description. */
const nameDrawing = ({ id, details }: DeskTask<Drawing>) =>
  `/media/drawings/${id}-${encodeURIComponent(details.prompt.replace(/[./]/g, ' ').slice(0, 80))}.jpg`

/** Generates pictures from descriptions. A description with "失败" makes it fail. */
export default function addDrawings(service: Service) {
  const { get, post } = service
  const once = answerOnce()
  const desk = openTaskDesk<Drawing>(service, { reason: 'AI 创建形象', fails: ({ prompt }) => prompt.includes('失败') })

  const person = service.state.people.get('20001')
  // The last argument is the age in days: the first prompt is 3 days old, the last 1 day.
  for (const [index, prompt] of PAST.entries())
    if (person) desk.addPast(person, '', { prompt }, PRICING.imageGenerationCost, PAST.length - index)

  const describe = (task: DeskTask<Drawing>) => {
    const isDone = desk.statusOf(task) === 'SUCCEEDED'
    return {
      ...desk.describe(task),
      prompt: task.details.prompt,
      imageUrl: isDone ? nameDrawing(task) : null,
    }
  }

  post('/image/tasks', { body: { prompt: 'text', requestId: 'text' } }, ({ user, body }) => {
    // Only the order is inside once. The description and the balance are read after it, so the
    // balance already reflects the order.
    const task = once(user, body.requestId, () =>
      desk.order(user, '', { prompt: body.prompt }, PRICING.imageGenerationCost),
    )
    return { task: describe(task), remainingEnergy: user.purse.energy }
  })
  get('/image/tasks', { query: { page: 'int', size: 'int' } }, ({ user, query }) => {
    const all = desk.listOf(user)
    // Pages count from 0: page 1 ends at 40 and holds items 20 to 39. With 45 drawings it reports
    // more, and page 2, which ends at 60, doesn't.
    const end = (query.page + 1) * PAGE_SIZE
    return { items: all.slice(end - PAGE_SIZE, end).map(describe), hasMore: all.length > end }
  })
  get('/image/tasks/:id', ({ user, params }) => describe(desk.find(user, params.id)))
  post('/image/tasks/:id/cancel', ({ user, params }) => {
    const task = desk.find(user, params.id)
    desk.cancel(task)
    // Described after the cancel call, so the answer carries the status that results from it.
    return describe(task)
  })
}
