/*
 * Checks phones as text: the payload of each app and the snapshot are built from the state of a
 * started service and joined into one JSON string, in which the tests look for phrases. One test
 * reads agents that the world already has, the other an agent made from a settings text.
 */
import { expect, test } from 'vitest'
import { startService } from '../server'
import type { Agent } from '../world/records'
import { APPS } from './phone/checkupApps'
import { phoneLife } from './phoneLife'
import { writePhoneSnapshot } from './talk/phoneSnapshot'

const DAY = 86_400_000

async function openPhones() {
  const { state, stop } = await startService()
  await stop()
  const [user] = [...state.people.values()].filter(({ id }) => id === '20001')
  if (!user) throw new Error('nobody looks')
  // One second ahead, because only messages created strictly before this time count as past.
  const at = Date.now() + 1000
  const read = (agent: Agent, time = at) => {
    const life = phoneLife({ state, now: () => at }, user, agent, time)
    return JSON.stringify([...APPS.map(({ payload }) => payload(life)), writePhoneSnapshot(life, user.name)])
  }
  const named = (name: string) => [...state.agents.values()].find((agent) => agent.name === name) as Agent
  return { state, user, at, read, named }
}

test("an agent's phone shows its home, its friends and what the user told it before the given time", async () => {
  const { state, user, at, read, named } = await openPhones()
  expect(read(named('裴照'))).toContain('宫墙西侧')
  expect(read(named('渡鸦七号'))).toMatch(/两颗星之间.*星光/)
  expect(read(named('沈砚'))).toMatch(/江烬.*旧友/)
  // only the city has a map and streets
  expect(read(named('裴照'))).not.toMatch(/centerLat|和平路/)

  const friend = state.phone.befriend(user.id, named('裴照').id)
  state.phone.saidBefore(friend, { from: user.id, text: '我养了一只叫豆豆的羊', createdAt: at - DAY })
  expect(read(friend.agent)).toContain('你说过：「我养了一只叫豆豆的羊」')
  // Two days back is earlier than the message, which is one day old, so the phone can't know of it
  // yet.
  expect(read(friend.agent, at - 2 * DAY)).not.toContain('豆豆')
})

test("the phone of an agent made by a user shows facts from the agent's settings", async () => {
  const { named, read } = await openPhones()
  const promote =
    '你是苏梨，灯塔守望人。她常常忍不住笑。她不怕火。她住在灯塔顶上。她怕黑。她爱吃烤鱼。她每天给海鸥起名字。'
  // Clears the copied texts, so that the expected facts have to come from the settings.
  const made = {
    ...named('沈砚'),
    id: '1',
    name: '苏梨',
    portrait: undefined,
    introduction: '',
    greeting: '',
    tags: [],
  }
  const phone = read({ ...made, form: { promote } })
  for (const line of ['"note":"我住在灯塔顶上', '我怕黑，怎么办', '我爱吃烤鱼', '我每天给海鸥起名字'])
    expect(phone).toContain(line)
  // The negated sentence stands before the real fear, so taking the first mention of 怕 would fail
  // here.
  expect(phone).not.toMatch(/undefined|null|不怕火，怎么办/)
})
