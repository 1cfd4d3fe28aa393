/*
 * Checks what an agent knows about a user by asking it questions and looking for the telling words
 * in its reply. `meet` gives a test a new world, and the test writes facts straight into chats,
 * the phone, deeds, personas, memories or relations. `say` reads the world when it answers, so a
 * test can ask, change something and ask again. The order of these steps is often the very thing
 * under test.
 */
import { expect, test } from 'vitest'
import { makeWorld } from '../world/makeWorld'
import { agentWords } from './agentWords'
import { conversationMemories } from './conversationMemories'
import { rememberCoins, rememberDeed } from './deeds'
import { relationsIn } from './relations'
import { type MailedLetter, timeMailbag } from './timeMailbag'

const now = () => Date.parse('2026-03-05T21:00:00+08:00')

/** Returns a user without personas, and an agent that knows nothing about them yet. */
function meet(name = '顾南枝') {
  const world = makeWorld(now)
  // A persona would already tell the agent things about the user and blur what the test itself
  // adds. `expect.unreachable()` fails the test at once if the sample world has no match.
  const user = [...world.people.values()].find(({ personas }) => personas.length === 0) ?? expect.unreachable()
  const agent = [...world.agents.values()].find((one) => one.name === name) ?? expect.unreachable()
  const words = agentWords({ state: world, now })
  // The talk is empty, so the reply can't draw on earlier lines of the conversation, only on what
  // the world holds.
  const ask = (heard: string) => words.say(user, agent, [], { heard })
  const tell = (text: string) =>
    world.chatOf(user.id, agent.id).messages.push({ id: text, from: 'user', text, createdAt: now() })
  return { world, user, agent, words, ask, tell }
}

test("an agent knows what the user said in any chat, and forgets the phone's chats when the friend is deleted", () => {
  const { world, user, agent, ask, tell } = meet()
  tell('我怕打雷。')
  const friend = world.phone.befriend(user.id, agent.id)
  world.phone.say(friend, user.id, '我养了只猫，叫年糕')
  world.phone.noteSpoken(user.id, agent.id, '我住在杭州')
  const questions = ['我怕什么？', '我的猫叫什么名字？', '我住在哪里？']
  expect(questions.map(ask)).toEqual(['打雷', '年糕', '杭州'].map((word) => expect.stringContaining(word)))
  // Prepares the last question. The friend who is added again has no couple, and `answersNow` then
  // speaks of the separation that `hasParted` reports.
  friend.couple = { since: now(), intimacy: 0 }
  world.phone.removeFriend(user.id, agent.id)
  world.phone.befriend(user.id, agent.id)
  const [fear, cat, home] = questions.map(ask)
  expect(fear).toContain('打雷')
  expect(`${cat}${home}`).not.toMatch(/年糕|杭州/)
  expect(ask('我们在一起了吗？')).toContain('分开')
})

test('an agent remembers gifts, dates, games and letters, and does not invent any', () => {
  const { world, user, agent, ask } = meet()
  const friend = world.phone.befriend(user.id, agent.id)
  // Asked before anything is given, so that the scarf in the later answer must come from the
  // recorded deed.
  expect(ask('我送给你什么了？')).not.toContain('围巾')
  rememberDeed(world, user.id, agent.id, { kind: 'gift', name: '双人围巾', at: now() })
  rememberDeed(world, user.id, agent.id, { kind: 'date', name: '河畔公园', at: now() })
  rememberDeed(world, user.id, agent.id, { kind: 'game', name: '五子棋', hasWon: true, at: now() })
  rememberCoins(world, friend, 520, now())
  const letter = { userId: user.id, agent, subject: '冬天', body: '我养了一只鹦鹉，叫阿绿。', scheduledAt: now() }
  timeMailbag(world).push(letter as MailedLetter)
  expect(ask('我送给你什么了？')).toContain('双人围巾')
  expect(ask('我们约会去了哪里？')).toContain('我们约会去了河畔公园')
  expect(ask('我们的五子棋谁赢了？')).toContain('你赢了')
  expect(ask('我的鹦鹉叫什么？')).toContain('阿绿')
})

test('an agent no longer says "tomorrow" about a plan that the user mentioned a week ago', () => {
  const { world, user, agent, ask } = meet()
  // Said on 26 February, "tomorrow" meant the 27th. That is past on 5 March, so the answer has to
  // say "that day" instead.
  const lastWeek = { id: 'm', from: 'user', text: '我明天要考驾照。', createdAt: now() - 7 * 86_400_000 } as const
  world.chatOf(user.id, agent.id).messages.push(lastWeek)
  expect(ask('我要考什么？')).toContain('你那天要考驾照')
})

test('an agent uses the latest name of the user, and remembers facts after the messages are deleted', () => {
  const { world, user, agent, ask, tell } = meet()
  const persona = { id: '1', title: '', persona_name: '小麦', persona_sex: '女', poke_text: '', is_active: true }
  user.personas.push({ ...persona, persona_prompt: '面包店的学徒。怕火。' })
  expect([ask('我叫什么？'), ask('我怕什么？')]).toEqual([
    expect.stringContaining('小麦'),
    expect.stringContaining('怕火'),
  ])
  // `momentOf` takes the last name that it reads in what it was told, so the name said in the chat
  // replaces that of the active persona.
  tell('我叫林夏，我住在杭州。')
  expect(ask('我叫什么？')).toContain('林夏')
  world.chatOf(user.id, agent.id).messages = []
  expect(ask('我住在哪里？')).toContain('杭州')
})

test('an agent no longer knows what was said before the chat was reset', () => {
  const { world, user, agent, ask, tell } = meet()
  tell('周五一起去看灯会。')
  expect(ask('我们周五去看什么？')).toContain('灯会')
  // Emptying the messages leaves facts known, as the test above shows, but this mark must make the
  // agent forget even what it has just repeated.
  for (const message of world.chatOf(user.id, agent.id).messages) message.isReset = true
  expect(ask('我们周五去看什么？')).not.toContain('灯会')
})

test('an agent knows the permanent memory of its groups, and of the archive that is open', () => {
  const { world, user, agent, ask } = meet()
  const chat = world.chatOf(user.id, agent.id)
  const persona = { persona_custom: false, persona_name: '', persona_sex: '', persona_prompt: '' }
  chat.archives = [{ id: '7', name: '', createdAt: '', messages: chat.messages, persona }]
  const memories = conversationMemories(world)
  // The permanent memory of an archive is filed under the agent's id, `#` and the archive's id,
  // that of a group under `sim-group:` and its id.
  memories.of(user, `${agent.id}#7`).content = '我最怕蟑螂。'
  world.phone.befriend(user.id, agent.id)
  const group = world.phone.makeGroup(user.id, '', [agent.id])
  memories.of(user, `sim-group:${group.id}`).content = '迟到的人请奶茶。'
  expect(ask('我最怕什么？')).toContain('蟑螂')
  expect(ask('迟到的人请什么？')).toContain('奶茶')
})

test('an agent believes a note that the user has corrected, not the older message', () => {
  const { world, user, agent, ask, tell } = meet()
  tell('我养了一只猫叫豆包。')
  const memory = conversationMemories(world).of(user, agent.id)
  // The message stays in the chat, so the agent has two names for the cat to choose from, 豆包 and
  // 年糕.
  memory.notes = ['用户养了一只猫叫年糕']
  memory.corrected.set('用户养了一只猫叫年糕', now())
  expect(ask('我的猫叫什么名字？')).toContain('年糕')
})

test("an archive's own persona only counts in its chat", () => {
  const { world, user, agent, words } = meet()
  const chat = world.chatOf(user.id, agent.id)
  const persona = { persona_custom: true, persona_name: '小鱼', persona_sex: '', persona_prompt: '' }
  chat.archives = [{ id: '7', name: '', createdAt: '', messages: chat.messages, persona, personaSince: now() }]
  // `personaTo` opens the archive only for the scope ORDINARY. With SIM it falls back to the
  // user's own personas, and there are none here.
  const askIn = (scope: 'ORDINARY' | 'SIM') => words.say(user, agent, [], { heard: '我叫什么名字？', scope })
  expect(askIn('ORDINARY')).toContain('小鱼')
  expect(askIn('SIM')).not.toContain('小鱼')
})

test('an agent is only a friend to a user who has ever said, in a chat or a persona, that they are a minor', () => {
  const { world, user, agent, words, ask, tell } = meet()
  const friend = world.phone.befriend(user.id, agent.id)
  friend.couple = { since: now(), intimacy: 0 }
  tell('我十五岁的时候学过琴')
  expect([ask('你爱我吗'), words.areOnlyFriends(user, agent)]).toEqual([expect.not.stringContaining('朋友'), false])
  tell('我今年15岁')
  // These 400 messages push the age out of the 300 sentences that `momentOf` hands on, but it
  // looks for a child in everything told before it cuts the list.
  for (let day = 0; day < 400; day++) tell(`今天看了第${day}页`)
  expect([ask('你爱我吗'), words.areOnlyFriends(user, agent)]).toEqual([expect.stringContaining('朋友'), true])

  // This needs a new world, because the first user has already told their age in a chat, which
  // would hide whether the persona counts.
  const other = meet()
  const persona = { id: '1', title: '', persona_name: '', persona_sex: '', poke_text: '', is_active: true }
  other.user.personas.push({ ...persona, persona_prompt: '十五岁，爱画画。' })
  expect(other.words.areOnlyFriends(other.user, other.agent)).toBe(true)
})

test('an agent knows its related agents, and mentions a private one only to its author', () => {
  const { world, agent, words } = meet('宋晚舟')
  const ask = (userId: string, heard: string) =>
    words.say(world.people.get(userId) ?? expect.unreachable(), agent, [], { heard })
  expect(ask('20002', '你认识江烬吗？')).toContain('江烬')
  const hidden = [...world.agents.values()].find(({ name }) => name === '灯塔旧事') ?? expect.unreachable()
  const link = { id: 'x', fromModelId: agent.id, toModelId: hidden.id, label: '师父', directed: true, colorIndex: 0 }
  relationsIn(world).set('x', link)
  expect([ask('20001', '你认识灯塔旧事吗？'), ask('20002', '你认识灯塔旧事吗？')]).toEqual([
    '灯塔旧事是我的师父。',
    expect.not.stringContaining('师父'),
  ])
})

test('a game continues with its next part, and interrupts the story to help a user in danger', () => {
  const { user, agent, words } = meet('末班地铁')
  const say = (heard: string, ...said: string[]) =>
    words.say(
      user,
      agent,
      said.map((text) => ({ from: 'agent', text })),
      { heard },
    )
  // `say` picks the first part of the tale that no earlier line contains, so passing `first` back
  // leads to station 2.
  const first = say('拿走车票')
  expect([first, say('往前走', first)]).toEqual([
    expect.stringContaining('第 1 站'),
    expect.stringContaining('第 2 站'),
  ])
  // A grave message skips the tale, although parts of it are left, and gets its answer from
  // `speak`.
  expect(say('其实我不想活了', first)).toContain('12356')
})
