import { beforeEach, expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { snackSlot } from '@/ui/feedback/slots'
import { createPasswordReset, type PasswordResetTools } from './passwordReset'

const app = runTestService({ phone: null })
beforeEach(() => snackSlot.clear())
const [ONE, SEVERAL] = ['13800000001', '13800000002']

type Pick = (...args: Parameters<PasswordResetTools['pickAccount']>) => Promise<unknown>

function openPage(phone: string, pick: Pick = async () => undefined) {
  const done: string[] = []
  const reset = createPasswordReset({ alive: true }, phone, {
    pickAccount: pick as PasswordResetTools['pickAccount'],
    tellDone: async (message) => done.push(message),
  })
  const submit = async (password: string, code = '123456') => {
    reset.edit({ code, password, confirmation: password })
    await reset.submit()
  }
  return { reset, submit, done }
}

const requests = () => app.service.seen.map(({ path }) => path)
const passwordOf = (id: string) => app.service.state.people.get(id)?.password

test.each([
  [{ phone: '2380000000' }, '请输入正确的 11 位手机号'],
  [{ code: '12345' }, '请输入 6 位验证码'],
  [{ password: '12345' }, '新密码至少 6 位'],
  [{ password: ' 123456' }, '密码开头和结尾不能有空格'],
  [{ confirmation: 'abc1234 ' }, '两次输入的密码不一样'],
])('the input %j is refused without a request', async (change, complaint) => {
  const { reset } = openPage(ONE)
  reset.edit({ code: '123456', password: 'abc1234', confirmation: 'abc1234', ...change })
  await reset.submit()
  expect([snackSlot.get()?.text, requests()]).toEqual([complaint, []])
})

test('the password of the only account of a phone number is reset, even if the number has spaces', async () => {
  const { reset, submit, done } = openPage('138 0000 0001')
  await reset.sendCode()
  await submit('fresh12')
  expect([passwordOf('20001'), done.length, reset.state.get().saving]).toEqual(['fresh12', 1, false])
})

test('a closed account picker opens again without another request, and the latest password is set', async () => {
  let takes = false
  const { reset, submit, done } = openPage(SEVERAL, async ({ candidates }, select) => {
    const account = candidates[2]
    return takes && account ? { expired: false, value: await select(account) } : undefined
  })
  await reset.sendCode()
  await submit('first11')
  const asked = requests().length
  takes = true
  await submit('second2')
  expect(requests().slice(asked)).toEqual(['/login/password/reset/select'])
  expect([passwordOf('20021'), passwordOf('20023')]).toEqual(['lanting1', 'second2'])
  expect(done[0]).toContain('选「江上数峰青」就行')
})

test('an expired account selection requires a new code', async () => {
  const { reset, submit } = openPage(SEVERAL, async () => ({ expired: true, isUnheard: false }))
  await reset.sendCode()
  await submit('first11')
  expect([reset.state.get().code, snackSlot.get()?.text]).toEqual(['', '选择账号超时了，请重新获取验证码'])
  await submit('first11')
  expect(requests().filter((path) => path === '/login/password/reset')).toHaveLength(2)
})

test('if the answer gets lost, the user is told that the new password may already be valid', async () => {
  const { reset, submit } = openPage(SEVERAL, async ({ candidates: [account] }, select) => {
    if (!account) return undefined
    app.service.faults.add({ path: '/login/password/reset/select', times: 1, loseAnswer: true })
    await expect(select(account)).rejects.toThrow('新密码可能已经生效')
    return { expired: true, isUnheard: true }
  })
  await reset.sendCode()
  await submit('fresh12')
  expect([passwordOf('20021'), snackSlot.get()?.text]).toEqual([
    'fresh12',
    '没有收到结果，新密码可能已经生效，请先用新密码登录试试',
  ])
})

test('if the answer gets lost, a refusal of the same code still says that the new password may be valid', async () => {
  const { reset, submit } = openPage(ONE)
  await reset.sendCode()
  app.service.faults.add({ path: '/login/password/reset', times: 1, loseAnswer: true })
  await submit('fresh12')
  await submit('fresh12')
  expect(snackSlot.get()?.text).toBe('验证码错误或已过期。新密码可能已经生效，请先用新密码登录试试')
  await submit('fresh12', '000000')
  expect(snackSlot.get()?.text).toBe('验证码错误或已过期')
})
