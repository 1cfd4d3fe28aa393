/*
 * Sells short clips made from a picture. An order goes to a task desk, which keeps the tasks and
 * tells their status; the routes here translate that into the app's fields. A clip that succeeded
 * can be saved once to the user's materials.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'
import { answerOnce } from '../../shared/answerOnce'
import { shelveMaterial } from '../../shared/making/materials'
import { type DeskTask, openTaskDesk } from '../../shared/taskDesk'

interface Clip {
  readonly sourceUrl: string
  readonly prompt: string
}

const COST = 120

/** Turns pictures into short videos for copper coins. It takes half a minute. A description with "失败" makes it fail. */
export default function addCreatorVideos(service: Service) {
  const { get, post, state } = service
  const once = answerOnce()
  // Ids of tasks already put among the materials. It feeds the saved flag and stops a second save.
  const saved = new Set<string>()
  const desk = openTaskDesk<Clip>(service, {
    reason: '创作动态图片',
    asset: 'copper',
    takes: 25_000,
    fails: ({ prompt }) => prompt.includes('失败'),
  })
  // Gives this person two earlier clips, three and two days old, so that the history isn't empty.
  // Nothing is added if the person doesn't exist.
  const first = state.people.get('20001')
  for (const [scene, daysAgo] of [
    ['blossom', 3],
    ['space', 2],
  ] as const)
    if (first) desk.addPast(first, '', { sourceUrl: `/media/scenes/${scene}-88.jpg`, prompt: '' }, COST, daysAgo)

  // The status is asked for anew on each call. The app spells CANCELED with one L, and the video
  // address is null until the task has succeeded.
  const describe = (task: DeskTask<Clip>) => {
    const status = desk.statusOf(task)
    return {
      task_id: task.id,
      status: status === 'CANCELLED' ? 'CANCELED' : status,
      video_url: status === 'SUCCEEDED' ? `/media/videos/clip-${task.id}.mp4` : null,
      cover_url: null,
      source_image_url: task.details.sourceUrl,
      error_message: status === 'FAILED' ? '这张图暂时动不起来，换一张试试' : null,
      saved: saved.has(task.id),
    }
  }

  get('/creator/video/config', ({ user }) => ({ coin_cost: COST, current_coins: user.purse.copper }))
  get('/creator/video/history', ({ user }) => desk.listOf(user).map(describe))
  get('/creator/video/task', { query: { task_id: 'id' } }, ({ user, query }) =>
    describe(desk.find(user, query.task_id)),
  )
  // Only the order runs inside once; describe is outside, so the answer reads the status at that
  // moment.
  post(
    '/creator/video/submit',
    { body: { client_request_id: 'text', source_image_url: 'text', prompt: 'text?' } },
    ({ user, body: { client_request_id, source_image_url: sourceUrl, prompt = '' } }) =>
      describe(once(user, client_request_id, () => desk.order(user, '', { sourceUrl, prompt }, COST))),
  )
  post('/creator/video/save', { body: { task_id: 'id' } }, ({ user, body }) => {
    const task = desk.find(user, body.task_id)
    if (desk.statusOf(task) !== 'SUCCEEDED') throw refuse(400, '动态图还没有做好')
    // A repeated save ends quietly, without a second material.
    if (saved.has(task.id)) return
    saved.add(task.id)
    // The task has succeeded by now, so describe gives a video address.
    const { source_image_url, video_url } = describe(task)
    shelveMaterial(service, user, {
      name: '我的动态图',
      type: 1,
      avatar_url: source_image_url,
      video_url: video_url ?? '',
    })
  })
}
