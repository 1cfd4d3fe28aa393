/*
 * Drives the comment section together with a real comment list and writer against the service of
 * `runTestService`, and checks the readers of settings and summaries directly. `openSection` wires
 * the three to a small page object, and `openReady` also waits until permission and settings have
 * arrived. Tests then change the service's state or add faults behind the section's back, so that
 * what the section holds is out of date, and check how it recovers.
 */
import { expect, test, vi } from 'vitest'
import { apiPost } from '@/core/api'
import { runTestService } from '@/core/testKit'
import { createCommentList } from '@/shared/comments/commentList'
import { createCommentWriter } from '@/shared/comments/commentWriter'
import { toastSlot } from '@/ui/feedback/slots'
import { fetchTargetSummary } from './api'
import { createCommentSection } from './commentSection'
import { closingResultMessage, readCommentPermission, readCommentSettings } from './commentSettings'
import { readAgentSummary } from './targetSummary'

// the author of agent 10001
const app = runTestService({ phone: '20001' })

const agent = { type: 'model', id: '10001', profileType: 'casual' }

function openSection(target = agent) {
  const newest = new Map<string, number>()
  const page = {
    alive: true,
    // The handler is ignored, so the section's watchers stay registered after `leave`, which only
    // sets `alive` to false.
    onClose: () => () => {},
    // Hands out a check that holds until the same name is asked for again. After two calls for
    // 'settings' the counter is 2, so the first check compares 2 with 1 and fails, while other
    // names are unaffected.
    latest(name = '') {
      const mine = (newest.get(name) ?? 0) + 1
      newest.set(name, mine)
      return () => newest.get(name) === mine
    },
  }
  const section = createCommentSection(page, target)
  const list = createCommentList(target)
  // The writer needs the section's callbacks and the section needs the writer, so the section is
  // created first and `attend` closes the circle.
  const writer = createCommentWriter(page, list, { onClosed: section.noteClosed, onRefused: section.noteRefused })
  section.attend(list, writer)
  const leave = () => {
    page.alive = false
  }
  return { section, list, writer, leave, read: () => section.state.get() }
}

async function openReady(target = agent) {
  const opened = openSection(target)
  // Only works for targets with controls. For others both fields stay undefined, because the
  // section doesn't load them, and the wait would time out.
  await vi.waitFor(() => expect(opened.read().permission && opened.read().settings).toBeTruthy())
  return opened
}

test('comment settings are read with defaults, and closing the comments reports refunded coins', () => {
  const read = (record: object) => readCommentPermission({ ...record }, '7')
  expect(read({ permission: ' mutual ', can_comment: 'maybe', model_id: 'null' })).toMatchObject({
    permission: 'MUTUAL',
    canComment: true,
    agentId: '7',
  })
  // An unknown permission such as 'friends' counts as 'ALL'. Only an explicit word like 'no'
  // forbids commenting; 'maybe' above falls back to true.
  expect(read({ permission: 'friends', canComment: 'no' })).toMatchObject({ permission: 'ALL', canComment: false })
  expect(readCommentSettings({ is_author: true }, '7').canManage).toBe(true)
  // `is_author` counts only when `can_manage` is missing, so an explicit false wins.
  expect(readCommentSettings({ is_author: true, can_manage: false }, '7').canManage).toBe(false)
  // A refund takes precedence over the number of ended red packets, so 30 coins and 2 packets give
  // the text about the coins.
  const closing = (refundedAmount: number, endedRedPacketCount: number) =>
    closingResultMessage({ ...readCommentSettings({}, ''), refundedAmount, endedRedPacketCount }, true)
  expect([closing(30, 2), closing(0, 1), closing(0, 0)]).toEqual([
    '评论区已关闭，红包剩余的 30 铜币已退回给你',
    '评论区已关闭，进行中的红包已结束',
    '评论区已关闭',
  ])
})

test('the summary above the comments is loaded for agents and stories, and needs an id', async () => {
  // The fields are found inside `data`, the text ' null ' counts as no name, and `modelSign` is
  // the last candidate for the introduction.
  expect(readAgentSummary({ data: { model_name: ' null ', modelSign: '签名', cover_url: 'c' } }, '7')).toMatchObject({
    id: '7',
    name: '未命名智能体',
    introduction: '签名',
    backgroundUrl: 'c',
  })
  expect(await fetchTargetSummary({ ...agent, type: 'Story', id: '50001' })).toMatchObject({ commentsClosed: false })
  expect((await fetchTargetSummary({ ...agent, profileType: 'deziv' })).name).toBe('沈砚')
  await expect(fetchTargetSummary({ ...agent, id: ' ' })).rejects.toThrow('缺少 model_id')
})

test('comments that the author has closed are not opened again by an older answer', async () => {
  const { section, read } = await openReady()
  // The delay hits one request, the load on the next line, so its answer arrives after `setClosed`
  // has finished. `setClosed` asks for `latest('settings')` again, which makes the check of that
  // load fail and its answer go unused.
  app.service.faults.add({ path: '/comment/settings', times: 1, delay: 80 })
  const old = section.loadSettings()
  await section.setClosed(true)
  expect(section.isClosed()).toBe(true)
  await old
  expect(section.isClosed()).toBe(true)
  await section.setClosed(false)
  expect(section.isClosed()).toBe(false)
  expect(read().settings).toMatchObject({ canManage: true })
})

test('a refused change of who may comment is undone', async () => {
  const { section, read } = await openReady()
  await section.changePermission('MUTUAL')
  expect(read().permission).toMatchObject({ permission: 'MUTUAL', isAuthor: true })
  // The section shows 'ALL' before the service answers. After the refusal it puts back the
  // permission it had remembered, 'MUTUAL' from the first change.
  app.service.faults.add({ path: '/agent/comment-permission', refuse: { code: 500 } })
  await section.changePermission('ALL')
  expect(read()).toMatchObject({ permission: { permission: 'MUTUAL' }, savingPermission: false })
})

test('a user who sends a comment after the comments were closed keeps the text and sees the reason', async () => {
  await app.signIn('13800000006')
  const { section, list, writer, read } = await openReady()
  await list.refresh()
  const opened = app.service.state.agents.get('10001')
  if (!opened) throw new Error('no such agent')
  // Changed directly in the service, so the section still believes that the comments are open
  // until the sending is refused.
  opened.commentsClosed = true
  writer.write('在吗')
  await writer.send()
  expect(writer.state.get().text).toBe('在吗')
  expect(section.isClosed()).toBe(true)
  // `noteClosed` starts a reload of the settings, whose answer resets `closedByService`. The
  // section stays closed because those settings now say so themselves.
  await vi.waitFor(() => expect(read().closedByService).toBe(false))
  expect(section.isClosed()).toBe(true)
  opened.commentsClosed = false
  // Going from closed to open makes the section reopen the list, which runs on unawaited. That is
  // why the next check waits for `loading` to end.
  await section.loadSettings()
  expect(section.isClosed()).toBe(false)
  await vi.waitFor(() => expect(list.state.get()).toMatchObject({ loading: false }))
  expect(list.state.get().items).not.toEqual([])
})

test('a red packet whose page was closed before it was sent appears on the next visit', async () => {
  const first = await openReady()
  first.leave()
  const { read } = await openReady()
  expect(read().redPacket).toBeUndefined()
  const body = { model_id: agent.id, total_amount: 4, total_count: 2, mode: 'EQUAL', min_chat_count: 0, blessing: '' }
  await apiPost('/comment/red-packet/send', { body: { ...body, request_id: 'late' } })
  // The first section no longer shows anything, but it announces the change for the agent id. The
  // second section watches for that and loads its red packet again.
  first.section.settleRedPacket('changed')
  await vi.waitFor(() => expect(read().redPacket?.totalCount).toBe(2))
})

test('a user whose comment is refused because only friends may comment sees that and keeps the text', async () => {
  await app.signIn('13800000006')
  const { writer, read } = await openReady()
  const opened = app.service.state.agents.get('10001')
  // Set after the permission was loaded, so the section learns of it only from the refused
  // comment.
  if (opened) opened.commentsForFriends = true
  writer.write('你好')
  await writer.send()
  expect(read().permission).toMatchObject({ canComment: false, permission: 'MUTUAL', isAuthor: false })
  expect(writer.state.get().text).toBe('你好')
})

test('an agent on the simulated phone has no comment settings, and each refused comment shows a message', async () => {
  const { section } = openSection({ ...agent, profileType: ' Deziv ' })
  await section.loadSettings()
  // Without controls `closedByService` stays false, so the early return in `noteClosed` doesn't
  // swallow the second refusal. Clearing the toast first proves that the message is shown anew.
  for (const _ of ['first', 'second']) {
    toastSlot.clear()
    section.noteClosed()
    expect(toastSlot.get()?.text).toBe('作者已关闭评论区')
  }
  expect(section.isClosed()).toBe(false)
  expect(app.service.seen.some(({ path }) => path === '/comment/settings')).toBe(false)
  app.service.seen.length = 0
})
