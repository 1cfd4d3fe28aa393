/*
 * Tests what the service refuses: reading or changing what belongs to others, spending more energy
 * than there is, an invalid time and an upload without a sign-in. Each test runs against a service
 * of its own, started before it and stopped after it. Most send requests as a chosen user and
 * compare the code in the JSON answer, while some also arrange or read the service's state
 * directly.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { sendRequest } from './http/sendRequest'
import { type RunningService, startService } from './server'

const [AUTHOR, STRANGER] = ['20001', '20004']
let service: RunningService
beforeEach(async () => {
  service = await startService()
})
afterEach(() => service.stop())

/**
 * Signs in anew for each request and returns the parsed body, so `code` is the one in the JSON,
 * not the HTTP status.
 */
async function ask(userId: string, method: string, target: string, body?: unknown) {
  const { token } = service.signIn(userId)
  const answer = await sendRequest(service, method, target, { token, body })
  return (await answer.json()) as { code: number; data: Record<string, unknown> }
}

/** An agent, a post and a story that only their author may see. */
function hideThings() {
  const { state } = service
  const ownBy = <T extends { authorId: string }>(things: Map<string, T>) =>
    [...things.values()].find(({ authorId }) => authorId === AUTHOR) as T
  // The agent and the post already belong to the author; the story is just the first one, and is
  // made the author's below.
  const [agent, post, story] = [ownBy(state.agents), ownBy(state.posts), [...state.stories.values()][0]]
  if (!story) throw new Error('there is no story')
  // people who have talked with the agent may still see it
  state.chats.splice(0, state.chats.length, ...state.chats.filter(({ agentId }) => agentId !== agent.id))
  // These change the service's own records in place, so the requests that follow meet the hidden
  // state.
  Object.assign(agent, { status: 'PRIVATE' })
  Object.assign(post, { isPrivate: true })
  Object.assign(story, { authorId: AUTHOR, status: 'DRAFT' })
  return { agent, post, story }
}

test('only the author can open a private agent, post or draft story', async () => {
  const { agent, post, story } = hideThings()
  const list = 'page=1&page_size=10'
  const comment = { type: 1, target_id: post.id, target_type: 'article', parent_id: '0', notice_type: 1, content: '在' }
  const attempts: [method: string, target: string, body?: unknown][] = [
    ['POST', `/message/getMessageList?model_id=${agent.id}&limit=20`],
    ['GET', `/model/bond?model_id=${agent.id}`],
    ['GET', `/comment/getComment?targetType=article&targetId=${post.id}&${list}`],
    ['GET', `/comment/getComment?targetType=model&targetId=${agent.id}&${list}`],
    ['POST', '/comment/addComment', { ...comment, request_id: 'a' }],
    ['POST', `/story/${story.id}/conversations`, { new_save: true }],
  ]
  for (const [method, target, body] of attempts) {
    expect([target, (await ask(STRANGER, method, target, body)).code]).toEqual([target, 404])
    // The same request succeeds for the author, so the 404 above comes from who asks and not from
    // a malformed request. The target is compared too, so that a failure names its route.
    expect([target, (await ask(AUTHOR, method, target, body)).code]).toEqual([target, 200])
  }
})

test('a user cannot change or delete relations between the agents of others', async () => {
  const { state } = service
  const { data } = await ask(AUTHOR, 'GET', '/agent-relation/agent/10001')
  const [edge] = data.edges as { id: string }[]
  const [one, other] = [...state.agents.values()].filter(({ authorId }) => authorId === STRANGER)
  // Both agents are the stranger's own, which leaves the id of the author's edge as the reason to
  // refuse.
  const taken = { fromModelId: one?.id, toModelId: other?.id, label: '旧识', directed: false, colorIndex: 0 }
  expect((await ask(STRANGER, 'DELETE', `/agent-relation/edge/${edge?.id}`)).code).toBe(403)
  expect((await ask(STRANGER, 'POST', '/agent-relation/edge', { ...taken, id: edge?.id })).code).toBe(403)
  // Neither refused request may have left a trace in the author's edges.
  expect((await ask(AUTHOR, 'GET', '/agent-relation/agent/10001')).data.edges).toEqual(data.edges)
})

test('simultaneous replies cannot cost more energy than the user has', async () => {
  const purse = service.state.people.get(AUTHOR)?.purse
  // Books the difference to reach exactly 100: a purse of 130 gets -30, one of 80 gets 20.
  purse?.book('energy', 100 - purse.energy, '')
  const send = (index: number) =>
    ask(AUTHOR, 'POST', '/ai/Chat', {
      model_id: '10001',
      type: 1,
      thinking_enabled: false,
      long_reply: false,
      client_request_id: `r${index}`,
      content: '在吗',
    })
  const answers = await Promise.all(Array.from({ length: 80 }, (_, index) => send(index)))
  // 50 accepted replies use up 100 energy, 2 each; all 80 would need 160, so 30 must fail without
  // taking the purse below 0.
  expect([purse?.energy, answers.filter(({ code }) => code === 200).length]).toEqual([0, 50])
})

test('a request with an invalid time is refused, and so is an upload without a sign-in', async () => {
  const at = Number.NaN
  expect((await sendRequest(service, 'GET', '/login/options', { at })).status).toBe(403)
  // refused before the form is parsed
  const file = { body: 'no form', headers: { 'content-type': 'multipart/form-data; boundary=x' } }
  expect((await sendRequest(service, 'POST', '/upload/uploadImage', file)).status).toBe(401)
})
