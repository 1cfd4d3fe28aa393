/*
 * Checks that the generated sample data agrees with itself and with the answers built from it. The
 * tests sign in over HTTP as a sample user or a newly registered one, then compare what the API
 * answers with `service.state`, which they read directly because the service runs in the same
 * process. Some tests also change that state first to set up a case. Each test has its own
 * service, so what one buys, sends or alters can't reach the next.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { chinaDate, writeChinaTime } from '@/core/chinaTime'
import type { JsonObject } from '@/core/json'
import { sendRequest } from './http/sendRequest'
import { type RunningService, startService } from './server'

/**
 * Serves both as a key of `state.people` and as the id for `signIn`, so answers and state describe
 * the same person.
 */
const HER = '20001'
let service: RunningService
beforeEach(async () => {
  service = await startService()
})
afterEach(() => service.stop())

/**
 * Signs in anew for each call, and sends a POST as soon as a body is given, otherwise a GET. It
 * returns only `data` and checks neither status nor code, so a refused request shows up in the
 * expectations of the caller.
 */
async function ask<T = JsonObject>(userId: string, target: string, body?: unknown): Promise<T> {
  const { token } = service.signIn(userId)
  const answer = await sendRequest(service, body ? 'POST' : 'GET', target, { token, body })
  return ((await answer.json()) as { data: T }).data
}

/**
 * The three requests depend on each other: the code must have been sent before the sign-in accepts
 * it, and the ticket from that sign-in is what the registration takes. None of them carries a
 * token, as there is no account yet.
 */
async function register(): Promise<string> {
  const post = async (path: string, body: object) =>
    ((await (await sendRequest(service, 'POST', path, { body })).json()) as { data: JsonObject }).data
  const phone = '13800000004'
  await post('/login/sms/send', { phone })
  const { register_ticket } = await post('/login/loginWithSms', { phone, code: '123456' })
  return String((await post('/login/registerWithSms', { register_ticket })).user_id)
}

test('a new user has no check-ins, titles or videos, and one message from their only friend', async () => {
  const id = await register()
  expect(await ask(id, '/user/getDayGet')).toMatchObject({ currentStreak: 0, signedDays: [] })
  const { titles } = await ask<{ titles: { obtained: boolean }[] }>(id, '/title/mine')
  const { list } = await ask<{ list: { title: string }[] }>(id, '/notice/getSystemNoticePage?page=0&page_size=30')
  // Both lists are compared in one expectation, so a failure shows the titles and the notices
  // together.
  expect([titles.filter(({ obtained }) => obtained), list.map(({ title }) => title)]).toEqual([[], ['欢迎来到澜汀']])
  expect(await ask(id, '/user/getVideo')).toEqual([])

  // The rest pattern collects any second message, which the last expectation of this test rules
  // out. The first one must also be the last message of the only chat.
  const [message, ...others] = await ask<JsonObject[]>(id, '/deziv/proactive/notices/pending')
  const chats = await ask<JsonObject[]>(id, '/phone/getQQConnectList')
  expect(chats).toMatchObject([{ model_id: message?.modelId, last_message: message?.content, unread: 1 }])
  expect(others).toEqual([])
})

test('bills add up to the balance and contain the check-ins of the calendar', async () => {
  for (const asset of ['energy', 'copper', 'virtual'] as const) {
    const purse = service.state.people.get(HER)?.purse
    const bill = purse?.bill(asset) ?? []
    // Bills run from the newest entry to the oldest: the first balance is what the purse holds
    // now, and the oldest equals its own change because the purse started at zero.
    expect(bill[0]?.balance).toBe(purse?.[asset])
    expect(bill.at(-1)?.balance).toBe(bill.at(-1)?.change)
    // Taking an entry's change away from its balance must give the balance of the next older one.
    // With a balance of 120 after a change of 20, the entry below must say 100. The oldest is left
    // out, having nothing below it.
    for (const [index, { balance, change }] of bill.slice(0, -1).entries())
      expect(balance - change).toBe(bill[index + 1]?.balance)
  }
  // Entries are found by their reason text, so a new wording in the sample data must be repeated
  // here.
  const checkIns = service.state.people
    .get(HER)
    ?.purse.bill('energy')
    .filter(({ reason }) => reason === '每日签到')
  const { currentStreak, lastCheckInReward } = await ask(HER, '/user/getDayGet')
  // The streak must equal the number of check-in entries, and the newest of them must have paid
  // the reward that the calendar reports.
  expect([checkIns?.length, checkIns?.[0]?.change]).toEqual([currentStreak, lastCheckInReward])
  // The newest check-in must be from today in China. Without one, the time falls back to 0, a day
  // in 1970, and the comparison fails.
  expect(chinaDate(checkIns?.[0]?.at ?? 0)).toBe(chinaDate(service.now()))
})

test('sample bills are spread over the day, and none is dated at night', () => {
  // The oldest entry of each bill is dropped, and so is everything from the current day.
  const purse = service.state.people.get(HER)?.purse
  const past = (['energy', 'virtual'] as const)
    .flatMap((asset) => purse?.bill(asset).slice(0, -1) ?? [])
    // gifts come at any hour, and the times of chats depend on the time of the start
    .filter(({ at, reason }) => chinaDate(at) < chinaDate(service.now()) && !/收到礼物|聊天回复/.test(reason))
  // Keeps only hours and minutes, such as "09:30". Two-digit hours let the comparison below work
  // on plain text.
  const clocks = past.map(({ at }) => writeChinaTime(at).slice(11, 16))
  expect(clocks.length).toBeGreaterThan(30)
  // Of 40 clocks, at least 37 must differ, so a few coincidences are accepted but a fixed time for
  // all entries isn't.
  expect(new Set(clocks).size).toBeGreaterThan(0.9 * clocks.length)
  expect(clocks.filter((clock) => clock < '08:00' || clock > '23:00')).toEqual([])
})

test('the phone lists as many managed agents as the profile counts', async () => {
  const { model_number } = await ask(HER, '/user/getUserInfo')
  expect(await ask(HER, '/phone/getDezIVManageList')).toHaveLength(Number(model_number))
})

test('the total of the creator earnings equals the earnings on the bills', async () => {
  const purse = service.state.people.get(HER)?.purse
  const { total_reward_energy } = await ask(HER, '/user/creator-rewards')
  // Filters by reason as well, so spending and other income stay out of the sum.
  const earned = purse?.bill('energy').filter(({ reason }) => reason === '创作者聊天收益') ?? []
  expect(earned.reduce((sum, { change }) => sum + change, 0)).toBe(total_reward_energy)
})

test("all rankings agree on an agent's activity, and the monthly value is never above the total", async () => {
  // Reduces a list to pairs of agent id and number. The name of the field is a parameter because
  // it isn't the same in each list.
  const values = async (target: string, name: string) =>
    new Map((await ask<JsonObject[]>(HER, target)).map((row) => [row.model_id, Number(row[name])]))
  const ranked = async (period: string) => {
    const { items } = await ask<{ items: JsonObject[] }>(HER, `/deziv/activity/leaderboard?period=${period}`)
    return new Map(items.map((row) => [row.model_id, Number(row.activity_value)]))
  }
  const monthly = await values('/model/getMouthModelActivity?page=0&page_size=10', 'activity_number')
  const [month, all] = [await ranked('month'), await ranked('all')]
  // Starts from the monthly list and looks up each agent in the two other rankings, so an agent
  // missing there fails the comparison instead of being passed over.
  for (const [id, value] of monthly) {
    // cards aren't on this board
    if (service.state.agents.get(`${id}`)?.kind !== 'STANDARD') {
      expect(all.has(id)).toBe(false)
      continue
    }
    expect(month.get(id)).toBe(value)
    expect(all.get(id)).toBeGreaterThanOrEqual(value)
    // Contributors of one agent are counted for both periods. Whoever contributed this month also
    // counts for all time, so the second number can't be smaller.
    const board = (period: string) =>
      ask<{ total_contributors: number }>(HER, `/model/getActivityLeaderboard?model_id=${id}&period=${period}`)
    const [inMonth, ever] = [await board('month'), await board('all')]
    expect(ever.total_contributors).toBeGreaterThanOrEqual(inMonth.total_contributors)
  }
})

test('sample data has no likes, comments, friendships or calls from before they were possible', () => {
  const { agents, people, phone, chats } = service.state
  for (const agent of agents.values()) {
    // An author must have joined before creating an agent. The name is passed as a message, to
    // tell which agent broke the rule.
    expect(people.get(agent.authorId)?.createdAt, agent.name).toBeLessThan(agent.createdAt)
    for (const at of agent.likedBy.values()) expect(at).toBeGreaterThanOrEqual(agent.createdAt)
    // `likes` may be higher than the number of recorded likers, but never lower.
    expect(agent.likedBy.size, agent.name).toBeLessThanOrEqual(agent.likes)
  }
  for (const { agent, since, couple } of phone.friendsOf(HER)) {
    expect(since, agent.name).toBeGreaterThan(agent.createdAt)
    // A couple can't be older than the friendship. For a friend who is no partner the fallback
    // compares `since` with itself, which passes.
    expect(couple?.since ?? since).toBeGreaterThanOrEqual(since)
    const chat = chats.find(({ userId, agentId }) => userId === HER && agentId === agent.id)
    // The chat comes first: its opening message is no later than the friendship, while calls and
    // texts must be strictly later.
    expect(chat?.messages[0]?.createdAt ?? since, agent.name).toBeLessThanOrEqual(since)
    const calls = phone.callsOf(HER).filter((call) => call.agent === agent)
    const texts = phone.smsWith(HER, agent).messages
    for (const at of [...calls.map(({ startedAt }) => startedAt), ...texts.map(({ createdAt }) => createdAt)])
      expect(at, agent.name).toBeGreaterThan(since)
  }
  // An agent with a truthy `status` may have no comments at all. For the others, only comments
  // older than the agent are collected, and there must be none.
  for (const { comments, createdAt, status } of agents.values())
    expect(status ? comments : comments.filter((comment) => comment.createdAt < createdAt)).toEqual([])
  // Blocking excludes following in both directions: neither the person who blocks nor the one who
  // is blocked may still follow the other.
  for (const person of people.values())
    for (const id of person.blocked.keys())
      expect([person.follows.has(id), people.get(id)?.follows.has(person.id) ?? false]).toEqual([false, false])
})

test('messages on the phone cost what the price list says, and a chat pass pays for the messenger', async () => {
  const prices = await ask(HER, '/ai/pricing')
  const user = service.state.people.get(HER)
  const purse = user?.purse
  // Measures the price as the drop in energy around one request. The body is spread last, so it
  // can replace the default `requestId`, which is the path.
  const costOf = async (target: string, body: object) => {
    const before = purse?.energy ?? 0
    await ask(HER, target, { requestId: target, ...body })
    return before - (purse?.energy ?? 0)
  }
  const words = { messageType: 'TEXT', content: '在吗' }
  const [group] = service.state.phone.groupsOf(HER)
  expect(await costOf('/deziv/chat/send', { modelId: '10001', ...words })).toBe(prices.simSingleTurnCost)
  expect(await costOf('/sim-phone/sms/send', { phoneNumber: '12900010001', content: '在吗' })).toBe(
    prices.simSingleTurnCost,
  )
  // One message to this group is charged as two replies.
  expect(await costOf(`/deziv/group/${group?.id}/send`, words)).toBe(2 * Number(prices.simGroupReplyCost))
  // An endless pass is set only after the paid messages were measured. The same path is then used
  // a second time, hence the separate `requestId`.
  if (user) user.chatPassUntil = Number.POSITIVE_INFINITY
  expect(await costOf('/deziv/chat/send', { modelId: '10001', ...words, requestId: 'free' })).toBe(0)
})

test('an agent with a heat card is among the first ten recommendations, as the store promises', async () => {
  // Reads the list as another user than the one who buys the card, so the effect must be visible
  // to others.
  const readFirst = async () => {
    const target = `/model/random-list?${new URLSearchParams({ page: '1', size: '10', gender: '全部', tag: '全部' })}`
    return (await ask<{ items: { model_id: string }[] }>('20009', target)).items.map(({ model_id }) => model_id)
  }
  const first = await readFirst()
  // Picks an agent of hers that isn't on the first page yet. With one that is already there, the
  // test would pass without the card having any effect.
  const own = service.state.publicAgents().find(({ id, authorId }) => authorId === HER && !first.includes(id))
  await ask(HER, '/store/purchase', { productId: 'heat-2h', requestId: 'heat', targetModelId: own?.id })
  expect(await readFirst()).toContain(own?.id)
})

test("somebody who can't go on is reminded of the emergency contact, or offered to add one", async () => {
  // Each message gets its own `requestId`, since all three go to the same path.
  const say = (content: string, requestId: string) =>
    ask(HER, '/deziv/chat/send', { modelId: '10001', messageType: 'TEXT', content, requestId })
  expect(await say('今天好累', '1')).not.toHaveProperty('safety_notice')
  expect(await say('我不想活了', '2')).toMatchObject({
    safety_notice: { type: 'crisis', show_emergency_contact: true },
  })
  // The contact is written straight into the state between two messages, so the next notice must
  // name that person.
  const user = service.state.people.get(HER)
  if (user) user.emergencyContact = { name: '妈妈', phone: '13812345678', relation: '父母' }
  expect(await say('我真的不想活了', '3')).toMatchObject({ safety_notice: { text: expect.stringContaining('妈妈') } })
})

test('every banner with a URL leads to a web page', async () => {
  const banners = await ask<JsonObject[]>(HER, '/model/banners')
  const festivals = banners.filter(({ jump_type }) => jump_type === 'URL')
  // Without this the loop below could run zero times and the test would pass unnoticed.
  expect(festivals.length).toBeGreaterThan(0)
  for (const { jump_value } of festivals) {
    const page = await fetch(String(jump_value))
    expect([page.headers.get('content-type'), await page.text()]).toEqual([
      expect.stringContaining('text/html'),
      expect.stringContaining('<h2>'),
    ])
  }
})

test('an agent that becomes a partner again mentions that they were a couple before', async () => {
  // Fails at once if the sample data has no couple, instead of continuing without a friend.
  const friend = service.state.phone.friendsOf(HER).find(({ couple }) => couple) ?? expect.unreachable()
  // The separation has to come first. `friend` stays the same object, so the proposal must set its
  // `couple` again for the check below to pass.
  service.state.phone.part(friend)
  const proposal = `/deziv/chat/romance/propose?model_id=${friend.agent.id}`
  const { messages } = await ask(HER, proposal, { requestId: 'again' })
  expect(friend.couple).toBeDefined()
  // Searches the whole answer as text, so it doesn't matter which message or field holds the
  // words. Either wording is enough.
  expect(JSON.stringify(messages)).toMatch(/重新来过|你回来了/)
})
