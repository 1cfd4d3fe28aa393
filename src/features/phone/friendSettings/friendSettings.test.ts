import { expect, test, vi } from 'vitest'
import { writeChinaTime } from '@/core/chinaTime'
import { router } from '@/core/router'
import { createPageLife } from '@/core/router/pageLife'
import { runTestService } from '@/core/testKit'
import { openTestPage } from '@/core/testPage'
import { fetchCompanionSetting } from '@/features/talk/companion'
import { followLateChanges } from '@/shared/microChat/lateChanges'
import { saveProactive } from './api'
import { changeCoupleAvatar } from './chatAvatars'
import { createCompany } from './company'
import { nameOf, ownPictureOf, readFriendChat, wornAvatars } from './friendChat'
import { createFriendSettings } from './friendSettings'

const app = runTestService({ now: () => Date.now() })
const AGENT = '10001'

const friend = () => app.service.state.phone.friendOf('20001', AGENT)
const changes = () => app.service.seen.filter(({ method }) => method !== 'GET')

async function openSettings(agentId = AGENT) {
  const close = vi.fn()
  const page = createPageLife('page', '/dezIVFriendSetting', { isTop: () => true, close, changed() {} })
  const settings = createFriendSettings(page, agentId)
  await vi.waitFor(() => expect(settings.state.get().loading).toBe(false))
  return { settings, page, close }
}

test("a couple's own pictures come before others in the chat, and the settings name the picture in use", () => {
  const agent = { data: 1, name: '沈砚', signature: '', model_introduce: '守夜人', avatar: 'a.png' }
  const romance = { status: 'active', userAvatarUrl: 'couple-me.png' }
  const chat = readFriendChat(agent, { remark: 'null', user_avatar_url: 'me.png', romance })
  expect(chat).toMatchObject({ remark: '', introduction: '守夜人', userAvatarUrl: 'me.png' })
  expect([nameOf(chat), wornAvatars(chat)]).toEqual(['沈砚', { agent: 'a.png', user: 'couple-me.png' }])
  const apart = { ...chat, romance: { ...chat.romance, status: 'ENDED' } }
  expect(wornAvatars(apart).user).toBe('me.png')
  const all = [chat, apart, { ...apart, userAvatarUrl: undefined }]
  expect(all.map(ownPictureOf)).toEqual(['couple', 'friend', 'account'])
})

test('a picture that is saved after the settings have closed updates the open chat', async () => {
  const { settings, page } = await openSettings()
  const refreshChat = vi.fn()
  followLateChanges(openTestPage(), AGENT, refreshChat)
  settings.change({ userAvatarUrl: 'early.png' })
  page.end()
  expect(refreshChat).not.toHaveBeenCalled()
  settings.change({ userAvatarUrl: 'late.png' })
  expect(refreshChat).toHaveBeenCalledOnce()
})

test("the user's own name for a friend is saved without outer spaces, and an empty one removes it", async () => {
  const { settings } = await openSettings()
  await settings.saveRemark('  守夜人 ')
  expect([settings.state.get().chat.remark, friend().remark]).toEqual(['守夜人', '守夜人'])
  app.service.faults.add({ path: '/deziv/chat/remark', times: 1, refuse: { code: 500, message: '稍后再来' } })
  await expect(settings.saveRemark('别的')).rejects.toThrow('稍后再来')
  await settings.saveRemark('   ')
  expect(settings.state.get()).toMatchObject({ chat: { remark: '' }, changed: true })
  expect(friend().remark).toBe('')
})

test('a tap after a failed load loads the settings first, and without an agent nothing is requested', async () => {
  app.service.faults.add({ path: '/deziv/chat/detail', times: 1, refuse: { code: 500, message: '' } })
  const { settings } = await openSettings()
  expect(settings.state.get()).toMatchObject({ error: '加载智能体信息失败', loaded: false })
  const change = vi.fn()
  await settings.whenKnown(change)
  expect(change).toHaveBeenCalledWith(expect.objectContaining({ ownName: '沈砚' }))
  expect(settings.state.get()).toMatchObject({ error: undefined, loaded: true, chat: { ownName: '沈砚' } })
  const seen = app.service.seen.length
  const nobody = await openSettings('')
  expect(nobody.settings.state.get().error).toBe('缺少 model_id')
  expect(app.service.seen).toHaveLength(seen)
})

test('proactive messages start only after a confirmation, and a failed change leaves the switch as it was', async () => {
  const ask = { confirmOn: vi.fn(async () => false), chooseFrequency: vi.fn(async () => 'BALANCED') }
  const company = createCompany(AGENT, ask)
  await company.proactive.refresh()
  await company.switchProactive(true)
  expect(ask.confirmOn).toHaveBeenCalledWith(2)
  expect(changes()).toEqual([])
  ask.confirmOn.mockResolvedValue(true)
  await Promise.all([company.switchProactive(true), company.switchProactive(true)])
  expect(company.proactive.state.get().value).toMatchObject({ enabled: true, frequencyLabel: '每天约 2 次' })
  await company.changeFrequency()
  expect(changes()).toHaveLength(1)
  ask.chooseFrequency.mockResolvedValue('CLOSE')
  await company.changeFrequency()
  expect(company.proactive.state.get().value?.frequencyLabel).toBe('每天约 4 次')
  app.service.faults.add({ path: '/deziv/proactive/setting', times: 1, refuse: { code: 500, message: '' } })
  await company.switchProactive(false)
  expect(company.proactive.state.get().value?.enabled).toBe(true)
})

test('switching proactive messages off keeps the frequency that was chosen in another tab', async () => {
  const company = createCompany(AGENT, { confirmOn: vi.fn(), chooseFrequency: vi.fn() })
  await company.proactive.refresh()
  await saveProactive(AGENT, true, 'RELAXED')
  await company.switchProactive(false)
  expect(company.proactive.state.get().value).toMatchObject({ enabled: false, frequencyCode: 'RELAXED' })
})

test('an agent writes by itself only in the daytime, and not again while the user has not replied', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'Date'] })
  const { messages } = friend()
  const before = messages.length
  await saveProactive(AGENT, true, 'CLOSE')
  vi.advanceTimersByTime(2 * 24 * 3_600_000)
  vi.useRealTimers()
  const written = messages.slice(before).map(({ createdAt }) => writeChinaTime(createdAt).slice(11, 13))
  expect(written).toEqual([expect.stringMatching(/^(0[89]|1\d|2[0-2])$/)])
})

test('telling the agent the time is switched on for the messenger only', async () => {
  const company = createCompany(AGENT, { confirmOn: vi.fn(), chooseFrequency: vi.fn() })
  await company.switchTime(true)
  expect(company.companion.state.get().value?.realTime).toBe(true)
  expect((await fetchCompanionSetting(AGENT, 'ORDINARY')).realTime).toBe(false)
})

test('removing one picture of a couple keeps the other, even if another tab has just changed that', async () => {
  friend().couple = { since: 0, intimacy: 0, userAvatarUrl: 'old.png', agentAvatarUrl: 'you.png' }
  const { settings } = await openSettings()
  friend().couple = { since: 0, intimacy: 0, userAvatarUrl: 'me.png', agentAvatarUrl: 'you.png' }
  vi.spyOn(router, 'present').mockResolvedValue({ side: 'agentAvatarUrl', takesOff: true })
  await changeCoupleAvatar(settings)
  for (const couple of [friend().couple, settings.state.get().chat.romance])
    expect([couple?.userAvatarUrl, couple?.agentAvatarUrl]).toEqual(['me.png', undefined])
})

test('deleting a friend also deletes the draft of a message to them', async () => {
  const { phone } = app.service.state
  const half = {
    draftType: 'CHAT',
    targetId: AGENT,
    content: '其实我',
    clientRevision: 1,
    displayName: '',
    avatarUrl: '',
  }
  phone.keepDraft('20001', half as never)
  const { settings, close } = await openSettings()
  vi.spyOn(router, 'present').mockResolvedValue(true)
  await settings.deleteFriend()
  expect(close).toHaveBeenCalled()
  await vi.waitFor(() => expect(phone.draftsOf('20001').find(({ targetId }) => targetId === AGENT)?.content).toBe(''))
})
