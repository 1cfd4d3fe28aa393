import { beforeEach, expect, test, vi } from 'vitest'
import { router } from '@/core/router'
import { runTestService } from '@/core/testKit'
import { toastSlot } from '@/ui/feedback/slots'
import { canChangePassword, canCheckAccount, createPasswordChange } from './passwordChange'

const app = runTestService()
beforeEach(() => toastSlot.clear())

async function openPage() {
  const close = vi.fn()
  const change = createPasswordChange({ alive: true, close })
  await change.load()
  const me = app.service.state.people.get('20001')
  if (!me) throw new Error('nobody there')
  return { change, close, me, state: change.state.get }
}

const toast = () => toastSlot.get()?.text

test('the password can be changed after the user has entered their full account name', async () => {
  const { change, close, me, state } = await openPage()
  expect([state().maskedAccount, canCheckAccount(state())]).toEqual([
    me.account.replace(/^(..).*(..)$/, '$1****$2'),
    false,
  ])
  change.edit({ account: 'lt0' })
  await change.check()
  expect([toast(), state().step]).toEqual(['账号不匹配，请重新输入', 'verifyAccount'])
  change.edit({ account: me.account })
  await change.check()
  expect(state().step).toBe('resetPassword')

  change.edit({ newPassword: 'lanting1', confirmation: 'lanting1' })
  await change.change()
  expect([toast(), close.mock.calls]).toEqual(['新密码不能和原密码相同', []])
  change.edit({ newPassword: 'fresh12 ', confirmation: 'fresh12' })
  expect(canChangePassword(state())).toBe(true)
  await change.change()
  expect([toast(), close.mock.calls, me.password]).toEqual(['密码修改成功', [[true]], 'fresh12'])
})

test('if the answer gets lost, the user is told that the new password may already be valid', async () => {
  const { change, me, state } = await openPage()
  change.edit({ account: me.account })
  await change.check()
  change.edit({ newPassword: 'fresh12', confirmation: 'fresh12' })
  app.service.faults.add({ path: '/user/changePassword', times: 1, gatewayStatus: 504 })
  await change.change()
  expect([toast(), me.password]).toEqual([expect.stringContaining('新密码可能已经生效'), 'fresh12'])
  await change.change()
  expect([toast(), state().step]).toEqual(['账号核查已过期，请重新核查', 'verifyAccount'])
})

test('going back from the second step discards the account check and the new password', async () => {
  const { change, me, state } = await openPage()
  change.edit({ account: me.account })
  await change.check()
  change.edit({ newPassword: 'fresh12' })
  expect(change.goBack()).toBe(false)
  expect(state()).toMatchObject({ step: 'verifyAccount', newPassword: '', fullAccount: '', checkToken: '' })
  expect(change.goBack()).toBe(true)
})

test('a user without a password or account name sets a password by phone, or has to bind a phone first', async () => {
  const replace = vi.spyOn(router, 'replace').mockImplementation(() => {})
  const { me } = await openPage()
  for (const change of [{ password: undefined }, { account: '' }]) {
    app.service.state.people.set('20001', { ...me, ...change })
    await openPage()
  }
  expect(replace.mock.calls).toEqual([['/setPasswordBySms'], ['/setPasswordBySms']])
  await app.signIn('20051')
  const { state } = await openPage()
  expect(state().pageError).toBe('你的账号还没有绑定手机号，请先在设置里绑定手机号，再设置登录密码')
})
