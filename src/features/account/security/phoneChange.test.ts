import { beforeEach, expect, test, vi } from 'vitest'
import { apiGet } from '@/core/api'
import { phoneBindingStatus } from '@/core/phoneBinding'
import { stack } from '@/core/router/router'
import { session } from '@/core/session'
import { runTestService } from '@/core/testKit'
import { snackSlot } from '@/ui/feedback/slots'
import { showGoToLoginDialog } from './goToLoginDialog'
import { createPhoneChange } from './phoneChange'

const app = runTestService()
const FREE = '13900000009'
beforeEach(() => snackSlot.clear())

function openPage({ another = false } = {}) {
  const told: string[] = []
  const change = createPhoneChange(
    { alive: true },
    {
      async tellLimit(message) {
        told.push(`limit: ${message}`)
        return another
      },
      tellConflict: async (message) => told.push(`conflict: ${message}`),
      tellDone: async (phone) => told.push(`done: ${phone}`),
    },
  )
  const proveByPassword = async () => {
    change.edit({ byPassword: true, password: 'lanting1' })
    await change.submit()
  }
  const confirm = async (newPhone: string) => {
    change.edit({ newPhone })
    await change.sendNewCode()
    change.edit({ newCode: '123456' })
    await change.submit()
  }
  return { change, told, proveByPassword, confirm }
}

const text = () => snackSlot.get()?.text

test('the phone number is changed with a code to the old number and then one to the new', async () => {
  const { change, told, confirm } = openPage()
  await change.load()
  await change.submit()
  expect([phoneBindingStatus.get()?.phone, text()]).toEqual(['138****0001', '请输入 6 位验证码'])
  await change.sendOldCode()
  change.edit({ oldCode: '123456' })
  await change.submit()
  await confirm(FREE)
  expect([told, app.service.state.people.get('20001')?.phone]).toEqual([['done: 139****0009'], FREE])
})

test('a wrong or missing password shows an error and does not lead to the next step', async () => {
  const { change } = openPage()
  change.edit({ byPassword: true })
  await change.submit()
  expect([text(), app.service.seen]).toEqual(['请输入登录密码', []])
  change.edit({ password: 'wrong1' })
  await change.submit()
  expect([text(), change.state.get().ticket, change.state.get().saving]).toEqual(['登录密码错误', undefined, false])
})

test('a refused new number shows the reason, and the user does not have to verify their identity again', async () => {
  const { change, told, proveByPassword, confirm } = openPage({ another: true })
  await proveByPassword()
  await confirm('13800000001')
  expect([told.pop(), change.state.get().newPhone]).toEqual(['conflict: 新手机号和当前绑定的手机号相同', '13800000001'])
  await confirm('13800000006')
  expect([told.pop(), change.state.get().newPhone]).toEqual(['limit: 该手机号已绑定 3 个账号，不能再绑定', ''])
  expect(change.state.get().ticket).toBeTruthy()
})

test('an expired identity check leads back to the first step and keeps the new number', async () => {
  const { change, proveByPassword, confirm } = openPage()
  await proveByPassword()
  const path = '/login/phone/change/confirm'
  app.service.faults.add({ path, refuse: { code: 401, status: 401, message: '身份验证已过期，请重新验证' } })
  await confirm(FREE)
  expect([text(), change.state.get()]).toMatchObject([
    '身份验证已过期，请重新验证',
    { ticket: undefined, newPhone: FREE, newCode: '', saving: false },
  ])
})

test('if the answer gets lost, the user is told that the phone number may have been changed', async () => {
  const { told, proveByPassword, confirm } = openPage()
  await proveByPassword()
  app.service.faults.add({ path: '/login/phone/change/confirm', times: 1, loseAnswer: true })
  await confirm(FREE)
  const unclear = '没有收到换绑结果，可能已经生效。需要重新登录时，请先试新手机号'
  expect([told, text()]).toEqual([[], unclear])
  // the second try finds that the session has ended
  await confirm(FREE)
  expect([told, text()]).toEqual([[], unclear])
  expect(app.service.state.people.get('20001')?.phone).toBe(FREE)
})

test('the final message stays open above the sign-in page, even if requests in the background are refused', async () => {
  const entry = (pattern: string) => ({ pattern, presentation: 'plain' }) as const
  stack.setRoutes(['/', '/setting', '/changePhone', '/loginPage'].map(entry), entry('*'))
  stack.go('/setting')
  void stack.push('/changePhone')
  session.onSignedOut = vi.fn()

  app.service.faults.add({ path: '/login/phoneStatus', delay: 50 })
  const background = apiGet('/login/phoneStatus')
  await vi.waitFor(() => expect(app.service.seen).toHaveLength(1))
  app.service.tokens.endAll('20001')
  void showGoToLoginDialog({ title: '换绑成功', message: '' })
  await Promise.allSettled([background, apiGet('/login/phoneStatus')])
  const top = stack.pages.get().filter(({ leaving }) => !leaving)
  expect(top.map(({ location, overlays }) => [location, overlays.length])).toEqual([['/loginPage', 1]])
  expect(await session.readAccessToken()).toBeUndefined()
  session.onSignedOut = undefined
})
