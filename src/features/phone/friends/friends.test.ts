/*
 * Tests friend requests, contacts, the discover list and profiles against a simulated service. The
 * tests with `service.faults` make a path refuse, delay or lose its answer a given number of
 * times, then compare what the user sees with what the service has stored. Other tests pass raw
 * answers straight to the readers. Unsent texts outlive the letter that wrote them, so the choice
 * of agent matters when a test is added.
 */
import { expect, test, vi } from 'vitest'
import { runTestService } from '@/core/testKit'
import { fetchFriends } from '@/shared/microChat/api'
import { fetchDiscoverPage, fetchFriendProfile, fetchFriendRequests } from './api'
import { contacts, searchContacts } from './contacts/contacts'
import { createDiscover } from './discover/discover'
import { readDiscoverPage } from './discover/discoverAgent'
import { readFriendProfile } from './profile/friendProfile'
import { createFriendLetter } from './requests/addFriend'
import { findRequest } from './requests/followRequest'
import { formatRequestTime, readFriendRequests } from './requests/friendRequest'

const world = runTestService()
const page = () => ({ alive: true, close: vi.fn(), onClose: () => () => {} })

test('a friend request that the user leaves half-written is still there at the next opening', () => {
  // somebody to whom no other test writes, because this text is still there then
  const agent = { agentId: '10002', name: '林惊蛰' }
  const letter = createFriendLetter(page(), agent)
  letter.writeWords('一起看雨吗')
  letter.writeRemark('小掌柜')
  expect(createFriendLetter(page(), agent).state.get()).toMatchObject({ words: '一起看雨吗', remark: '小掌柜' })
})

test("a friend request is sent once if the service's answer is lost, and keeps its text if refused", async () => {
  const { service } = world
  const opened = page()
  // The spaces around the name are there on purpose: the remark that arrives at the end must be 阿蘅
  // without them.
  const agent = { agentId: '10003', name: ' 阿蘅 ' }
  const letter = createFriendLetter(opened, agent)
  // A text of spaces only must not be sent. The single request found at the end proves that this
  // first attempt left nothing behind.
  letter.writeWords('  ')
  await letter.send()
  letter.writeWords('一起看雨吗')
  // After a refusal the page stays open, and a new letter to the same agent still has the text.
  service.faults.add({ path: '/phone/sendVerify', times: 1, refuse: { code: 400, message: '今天问得太多了' } })
  await letter.send()
  expect([opened.close.mock.calls, createFriendLetter(page(), agent).state.get().words]).toEqual([[], '一起看雨吗'])
  service.faults.add({ path: '/phone/sendVerify', times: 1, loseAnswer: true })
  // Two sends at the same moment, with the first answer lost, must still leave one request and
  // close the page once.
  await Promise.all([letter.send(), letter.send()])
  expect(opened.close).toHaveBeenCalledExactlyOnceWith(true)
  const sent = (await fetchFriendRequests()).filter(({ agentId }) => agentId === agent.agentId)
  expect(sent).toMatchObject([{ words: '一起看雨吗', remark: '阿蘅', state: 'waiting' }])
})

test('an older friend request with the same text is not mistaken for the new one', async () => {
  const { service } = world
  const agent = { agentId: '10003', name: '阿蘅' }
  // Takes the text that a new letter starts with, so the older request and the new one differ only
  // in their time and state.
  const { words } = createFriendLetter(page(), agent).state.get()
  const older = service.state.phone.askToBeFriends('20001', agent.agentId, words)
  older.createdAt -= 60_000
  service.state.phone.answerRequest(older)
  const opened = page()
  const letter = createFriendLetter(opened, agent)
  // This time nothing arrives at the service. The older request with the same text must not pass
  // for a success, so the page stays open.
  service.faults.add({ path: '/phone/sendVerify', times: 1, refuse: { code: 502, status: 502 } })
  await letter.send()
  expect(opened.close).not.toHaveBeenCalled()

  service.faults.add({ path: '/phone/sendVerify', times: 1, loseAnswer: true })
  // The request arrives, but its answer is lost and the list that could confirm it fails as well.
  // The first send therefore can't tell what happened. The second one must recognise the request
  // that arrived: the total is 2, the older and the new one, not 3.
  service.faults.add({ path: '/phone/getVerifyList', times: 1, refuse: { code: 502, status: 502 } })
  await letter.send()
  await letter.send()
  expect(opened.close).toHaveBeenCalledExactlyOnceWith(true)
  expect((await fetchFriendRequests()).filter(({ agentId }) => agentId === agent.agentId)).toHaveLength(2)
})

test('when a friend request has arrived after all, a longer version of it is kept but not sent', async () => {
  const { service } = world
  const agent = { agentId: '10003', name: '阿蘅' }
  const opened = page()
  const letter = createFriendLetter(opened, agent)
  letter.writeWords('一起看雪吗')
  service.faults.add({ path: '/phone/sendVerify', times: 1, loseAnswer: true })
  // With both the answer and the list lost, the letter doesn't know yet that its first text has
  // arrived.
  service.faults.add({ path: '/phone/getVerifyList', times: 1, refuse: { code: 502, status: 502 } })
  await letter.send()
  expect(opened.close).not.toHaveBeenCalled()
  // The text grows between the two attempts. The second send finds the short version at the
  // service and closes the page without sending the long one, which remains as the text of the
  // next letter.
  letter.writeWords('一起看雪吗？我带热茶')
  await letter.send()
  expect(opened.close).toHaveBeenCalledExactlyOnceWith(true)
  const sent = (await fetchFriendRequests()).filter(({ agentId }) => agentId === agent.agentId)
  expect(sent.map(({ words }) => words)).toEqual(['一起看雪吗'])
  expect(createFriendLetter(page(), agent).state.get().words).toBe('一起看雪吗？我带热茶')
})

test("after a rejection, the same text is a new friend request, even if the service's first answer was lost", async () => {
  const { service } = world
  const agent = { agentId: '10003', name: '阿蘅' }
  const first = createFriendLetter(page(), agent)
  service.faults.add({ path: '/phone/sendVerify', times: 1, loseAnswer: true })
  // Leaves the first attempt undecided, so the second letter has to tell an old, rejected request
  // from one that has just arrived.
  service.faults.add({ path: '/phone/getVerifyList', times: 1, refuse: { code: 502, status: 502 } })
  await first.send()
  const [request] = service.state.phone.requestsOf('20001').filter((one) => one.agent.id === agent.agentId)
  // If the request never reached the service, `expect.unreachable` fails the test here instead of
  // letting it go on without one.
  service.state.phone.answerRequest(request ?? expect.unreachable(), '今天不想认识新朋友')
  await createFriendLetter(page(), agent).send()
  const sent = (await fetchFriendRequests()).filter(({ agentId }) => agentId === agent.agentId)
  // The newest request comes first: the second letter is waiting, the first was rejected.
  expect(sent.map(({ state }) => state)).toEqual(['waiting', 'rejected'])
})

test('a profile shows the waiting friend request, or else the newest one unless it was accepted', () => {
  const requests = readFriendRequests(
    ['1 waiting', '2 rejected', '1 rejected', '2 waiting', '3 rejected', '3 added', '4 added'].map((text, id) => {
      // Each text is an agent's id and a status, and its position becomes the request's id.
      // Earlier entries count as newer. Agent 1 has a waiting request, agent 2 a waiting one
      // behind a rejection, and agent 3 a rejection newer than its acceptance. Agent 4 was only
      // accepted and agent 5 has no request, so both give undefined.
      const [model_id, status] = text.split(' ')
      return { id, model_id, status }
    }),
  )
  expect(['1', '2', '3', '4', '5'].map((id) => findRequest(requests, id)?.state)).toEqual([
    'waiting',
    'waiting',
    'rejected',
    undefined,
    undefined,
  ])
})

test('reads the states of friend requests in all formats, and formats their times', () => {
  // Numbers, English words in any case and Chinese words are mixed. The unknown status 3 and a
  // missing one both count as waiting.
  const states = [1, 'Accepted ', '已通过', 2, 'REJECTED', 3, undefined]
  const requests = readFriendRequests({ data: { list: states.map((status, id) => ({ id, status })) } })
  expect(requests.map(({ state }) => state)).toEqual([
    'added',
    'added',
    'added',
    'rejected',
    'rejected',
    'waiting',
    'waiting',
  ])
  // A fixed time keeps the results stable. The first date lies 30 hours back and gives one day,
  // the second lies eight days back and gives a date. Text that is no date is shown unchanged.
  const now = new Date('2026-03-13T09:07:00')
  const times = ['2026-03-12 03:07:00', '2026-03-05T09:07:00', '上周', '']
  expect(times.map((createdAt) => formatRequestTime({ createdAt }, now))).toEqual(['1天前', '03/05 09:07', '上周', ''])
})

test('contacts are groups and reviewed agents, and are found by all words of a search in any order', async () => {
  const [friend] = world.service.state.phone.friendsOf('20001')
  // Puts one friend back under review with another author, so the contacts must hold one agent
  // fewer than `fetchFriends` returns.
  Object.assign(friend?.agent ?? {}, { status: 'REVIEWING', authorId: '20002' })
  await contacts.refresh()
  const all = contacts.state.get().value
  if (!all) throw new Error('no contacts')
  expect([all.friends.length, all.groups.length]).toEqual([(await fetchFriends()).length - 1, 2])
  // The words are in the opposite order to the name, with extra spaces around and between them.
  expect(searchContacts(all, ' 小满  便利店 ').friends.map(({ name }) => name)).toEqual(['便利店小满'])
  expect(searchContacts(all, '陈皮').groups.map(({ name }) => name)).toEqual(['深夜不打烊'])
})

test('shows the results of the latest search, and sends one request while the user is typing', async () => {
  const { service } = world
  const discover = createDiscover(page())
  await discover.list.ensure()
  const [, category = ''] = discover.categories.get()
  // Slows down the answer for the category, so that it can come in after the answer for the later
  // search, which it must not replace.
  service.faults.add({ path: '/phone/getRecommendQQList', times: 1, delay: 60 })
  discover.chooseCategory(category)
  discover.searchNow('不存在的人')
  await vi.waitFor(() => expect(discover.list.state.get()).toMatchObject({ loading: false, items: [] }))
  const before = service.seen.length
  // The third text equals the second once trimmed. The tab is then changed within the typing
  // pause, which takes 沈砚 along and cancels the timer, so only one request is added.
  for (const text of ['沈', '沈砚', '沈砚 ']) discover.search(text)
  discover.chooseCategory('推荐')
  await vi.waitFor(() => expect(discover.list.state.get().items.map(({ name }) => name)).toEqual(['沈砚']))
  expect(service.seen.length).toBe(before + 1)
})

test('reads whether there are more agents, and leaves out those that were not reviewed', async () => {
  const agent = { pre_status: '1', model_tag: '雨，夜 猫' }
  const six = Array.from({ length: 6 }, (_, id) => ({ ...agent, id }))
  const read = (answer: unknown) => readDiscoverPage(answer, 6)
  const answers = [
    { list: six },
    { list: six.slice(1) },
    { data: { records: six, hasNext: 0 } },
    { list: six, isLastPage: 'true' },
  ]
  // Six items fill the page and five don't. In the last two answers the page is full, but
  // `hasNext` of 0 and `isLastPage` of 'true' decide against more.
  expect(answers.map((answer) => read(answer).hasMore)).toEqual([true, false, false, false])
  // A direct `hasMore` wins over both the short page and `isLastPage`.
  expect(read({ list: six.slice(1), hasMore: 'yes', isLastPage: true }).hasMore).toBe(true)
  // The seventh item has no review status and is left out. The tags are split at the Chinese comma
  // and at the space.
  expect(read([...six, { id: 9 }])).toMatchObject({ items: { length: 6, 0: { tags: ['雨', '夜', '猫'] } } })
  expect(read({ categories: ['推荐', ' ', '治愈', { name: '治愈' }], list: [] }).categories).toEqual(['治愈'])
  expect((await fetchDiscoverPage(0, { category: '', keyword: '' })).items).toHaveLength(6)
})

test('reads a nested profile, and prefers the name that the user gave the agent', async () => {
  const [friend] = await fetchFriends()
  expect(await fetchFriendProfile(friend?.agentId ?? '')).toMatchObject({ isFriend: true, lostAuthor: undefined })
  // The agent lies two levels deep, its id is a number, and its lost author shows only in the
  // author's name.
  const inner = { model_id: 7, remark: '老七', model_name: '七', has_add: 'Yes', author_name: '已注销用户' }
  expect(readFriendProfile({ data: { result: inner } })).toMatchObject({
    agentId: '7',
    name: '老七',
    isFriend: true,
    lostAuthor: 'deleted',
  })
  // An explicit `author_deleted` of false overrules the author's name, and a `has_add` of 2
  // doesn't make a friend.
  expect(readFriendProfile({ ...inner, author_deleted: false, has_add: 2 })).toMatchObject({
    isFriend: false,
    lostAuthor: undefined,
  })
  expect(() => readFriendProfile(null)).toThrow('智能体信息不存在')
})
