/*
 * Drives the object that createSignIn returns, with dialogs, navigation and the connection to
 * other apps replaced, while its requests go to a test service. Each test opens its own page with
 * openPage, types and submits through it, then compares the page's state, the opened routes, the
 * requests seen and the stored session. The calls follow a user's order, because a code has to be
 * requested before it is entered. Where the code under test starts work without returning its
 * promise, the tests wait with vi.waitFor.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { AccountCandidate, PendingAccountChoice } from '@/core/accounts'
import { session } from '@/core/session'
import { settings } from '@/core/settings'
import { runTestService } from '@/core/testKit'
import { createSignIn, type RegistrationChoice, type SignInTools } from './signIn'
import type { ThirdPartyAnswer } from './thirdParty'

const app = runTestService({ phone: null })
/**
 * Only the last digit differs: ONE is 13800000001 and FULL is 13800000006. The service's data
 * decides what each number leads to, for example user 20001 for ONE and user 20051 for MUST_BIND.
 */
const [ONE, SEVERAL, BANNED, NONE, MUST_BIND, FULL] = [1, 2, 3, 4, 5, 6].map((end) => `1380000000${end}`)
const FREE = '13900000009'

beforeEach(() => void Object.assign(settings, { qqAppId: '101' }))

/**
 * Hides TypeScript's own Pick in this file. A result of undefined means that the picker was
 * closed, `expired: false` comes with the value of `select`, and `expired: true` stands for a
 * selection that failed.
 */
type Pick = (choice: PendingAccountChoice, select: (account: AccountCandidate) => Promise<unknown>) => Promise<unknown>

/** A sign-in page whose dialogs give the test's answers at once. */
function openPage({ pick, register }: { pick?: Pick; register?: RegistrationChoice } = {}) {
  const opened: string[] = []
  const banned: string[] = []
  const starts: string[] = []
  const registrations: unknown[] = []
  // Does nothing until createSignIn registers its listener through onAnswer, which happens while
  // the page is being created.
  let answer: (answer: ThirdPartyAnswer) => void = () => {}
  // A test can set `alive` to false to close the page. The callbacks given to onClose aren't run.
  const page = { alive: true, onClose: () => () => {} }
  const signIn = createSignIn(page, {
    pickAccount: (pick ?? (async () => undefined)) as SignInTools['pickAccount'],
    askRegistration: async (options) => {
      registrations.push(options)
      return register
    },
    tellBanned: async (text) => banned.push(text),
    open: (location) => opened.push(location),
    welcome() {},
    bridge: {
      // Keeps the mark of each start, because a WeChat answer is only accepted if it brings the
      // same mark back.
      start: async (_, state) => void starts.push(state),
      onAnswer(listener) {
        answer = listener
        return () => {}
      },
    },
  })
  const consent = () => {
    signIn.setAdultConfirmed(true)
    signIn.setConsentAccepted(true)
  }
  // Both boxes start ticked, since a sign-in is refused without them. Tests about consent untick
  // them again.
  consent()
  // Leads to two requests if the input is valid: one to send the code and one to sign in with it.
  const submitCode = async (phone = '', code = '123456') => {
    signIn.edit({ phone })
    await signIn.sendSignInCode()
    signIn.edit({ code })
    await signIn.signInWithSmsCode()
  }
  return {
    ...{ page, signIn, submitCode, opened, banned, starts, registrations },
    error: () => signIn.state.get().errorText,
    status: () => signIn.state.get().status,
    answer: async (given: ThirdPartyAnswer) => {
      // The listener returns no promise, but an accepted answer sets the status to "loading"
      // before this call returns. Waiting for that status to end therefore covers the request, and
      // an ignored answer on an idle page ends the wait at once.
      answer(given)
      await vi.waitFor(() => expect(signIn.state.get().status).not.toBe('loading'))
    },
  }
}

/**
 * Paths in the order of arrival. Comparisons with an empty list rely on the service starting each
 * test without earlier requests.
 */
const requests = () => app.service.seen.map(({ path }) => path)

test('the user can neither sign in nor request a code before both boxes are ticked', async () => {
  const { signIn, starts, error } = openPage()
  signIn.setAdultConfirmed(false)
  signIn.setConsentAccepted(false)
  // Both values are valid, so only the boxes can stop the sign-in.
  signIn.edit({ phone: ONE, code: '123456' })
  await signIn.signInWithSmsCode()
  expect(error()).toBe('请确认已满18周岁，并阅读同意《用户协议》和《隐私政策》')
  signIn.setAdultConfirmed(true)
  expect(error()).toBe('请先阅读并同意《用户协议》和《隐私政策》')
  signIn.setConsentAccepted(true)
  expect(error()).toBeUndefined()
  // Unticking alone shows no message, because withConsent only replaces one that is already about
  // the boxes. The refused calls below set it.
  signIn.setAdultConfirmed(false)
  await signIn.startThirdPartySignIn('qq')
  await signIn.sendSignInCode()
  expect(error()).toBe('请确认你已满18周岁后再登录')
  expect([requests(), starts]).toEqual([[], []])
})

test.each([
  [{ phone: '12800000001', code: '123456' }, '请输入正确的手机号'],
  [{ phone: ONE, code: '123' }, '请输入短信验证码'],
])('the input %j is refused without a request', async (given, message) => {
  const { signIn, error } = openPage()
  signIn.edit(given)
  await signIn.signInWithSmsCode()
  // Changing a box replaces only messages about the boxes, so the one about the input has to stay.
  signIn.setAdultConfirmed(true)
  expect([error(), requests()]).toEqual([message, []])
})

test('signing in with a code opens the guide, and with a password the home page', async () => {
  const byCode = openPage()
  await byCode.submitCode(ONE)
  expect([byCode.opened, byCode.status(), await session.readUserId()]).toEqual([['/guide'], 'success', '20001'])

  const byPassword = openPage()
  // The spaces around the account check that it is trimmed before it is sent.
  byPassword.signIn.edit({ account: ` ${app.service.state.people.get('20001')?.account} `, password: 'wrong' })
  await byPassword.signIn.signInWithPassword()
  expect(byPassword.error()).toBe('账号或密码错误')
  // Code 500 gets a fixed text, so the service's own message must not reach the page. The fault
  // applies once, and the last attempt gets through.
  app.service.faults.add({ path: '/login/loginWithPassword', times: 1, refuse: { code: 500, message: 'stack trace' } })
  await byPassword.signIn.signInWithPassword()
  expect(byPassword.error()).toBe('账号或密码错误，请重试')
  byPassword.signIn.edit({ password: 'lanting1' })
  await byPassword.signIn.signInWithPassword()
  expect(byPassword.opened).toEqual(['/home'])
})

test('a closed account picker opens again for the same code, without another request', async () => {
  const picks: string[] = []
  // Read at each opening of the picker: the first is closed without a choice, the second takes the
  // first account.
  let takes = false
  const { submitCode, signIn, opened, status } = openPage({
    async pick({ candidates }, select) {
      picks.push(candidates.map(({ userName }) => userName).join())
      const [account] = candidates
      return takes && account ? { expired: false, value: await select(account) } : undefined
    },
  })
  await submitCode(SEVERAL)
  // Two requests so far, for sending the code and for signing in. Slicing from here leaves only
  // those of the second attempt.
  const asked = requests().length
  expect([status(), asked]).toEqual(['idle', 2])
  takes = true
  await signIn.signInWithSmsCode()
  // signInWithSmsCode returns as soon as resumeChoice has taken over, without waiting for the
  // selection to finish.
  await vi.waitFor(() => expect(opened).toEqual(['/guide']))
  expect([picks.length, requests().slice(asked)]).toEqual([2, ['/login/selectAccount']])
  expect(await session.readUserId()).toBe('20021')
})

test('after ten minutes, the same code is checked by the service again', async () => {
  const { submitCode, signIn, error } = openPage({
    // Moves the creation of the choice back by 600,000 ms, which is ten minutes, and closes the
    // picker. The remembered choice is then too old to open again, so the used code goes to the
    // service, which refuses it.
    pick: async ({ createdAt }) => void createdAt.setTime(Date.now() - 600_000),
  })
  await submitCode(SEVERAL)
  await signIn.signInWithSmsCode()
  expect(error()).toBe('验证码错误或已过期')
})

test.each([
  [false, '选择账号超时了，请重新获取验证码登录'],
  [true, '没有收到登录结果，请重新获取验证码登录'],
])('an account selection that has failed shows the reason (answer lost: %s)', async (isUnheard, message) => {
  const { submitCode, error } = openPage({ pick: async () => ({ expired: true, isUnheard }) })
  await submitCode(SEVERAL)
  expect(error()).toBe(message)
})

test('the user can create an account for a phone number that has none', async () => {
  const { submitCode, opened, registrations, error } = openPage({ register: 'createAccount' })
  await submitCode(NONE)
  // The question about registration runs after the sign-in attempt has ended and isn't awaited by
  // it.
  await vi.waitFor(() => expect(opened).toEqual(['/guide']))
  // The refusal that carries the register ticket leads to the question and must not appear as an
  // error.
  expect([registrations.length, error()]).toEqual([1, undefined])
  expect(app.service.state.people.get((await session.readUserId()) ?? '')?.phone).toBe(NONE)
})

test('the user is told about a ban once, and not again on the next sign-in page', async () => {
  const { submitCode, banned } = openPage()
  await submitCode(BANNED)
  // The page reports the ban when the error text changes. Nothing may be left in the session, or
  // the next page would report it again.
  expect([banned.length, session.takeBanReason()]).toEqual([1, undefined])
})

test('an account without a phone number has to bind one that has fewer than three accounts', async () => {
  const { submitCode, signIn, opened, error } = openPage()
  await submitCode(MUST_BIND)
  expect(signIn.state.get()).toMatchObject({ stage: 'bindPhone', status: 'idle', bindProof: 'phone' })
  signIn.edit({ bindPhone: FULL })
  // In this stage the code goes to bindPhone instead of the phone number of the main form.
  await signIn.sendSignInCode()
  signIn.edit({ bindCode: '123456' })
  await signIn.bindPhoneAndSignIn()
  expect([signIn.state.get().conflictPhone, error()]).toEqual([FULL, '该手机号已绑定 3 个账号，不能再绑定'])

  // Only the number changes. The code typed before stays in its field and is used again.
  signIn.edit({ bindPhone: FREE })
  await signIn.sendSignInCode()
  await signIn.bindPhoneAndSignIn()
  expect([opened, await session.readUserId()]).toEqual([['/guide'], '20051'])
})

test("a phone number that can't be bound can sign in to its own accounts with the same code", async () => {
  const offered: number[] = []
  const { submitCode, signIn, error } = openPage({
    pick: async ({ candidates }) => void offered.push(candidates.length),
  })
  await submitCode(MUST_BIND)
  signIn.edit({ bindPhone: FULL })
  await signIn.sendSignInCode()
  signIn.edit({ bindCode: '123456' })
  await signIn.bindPhoneAndSignIn()
  await signIn.signInWithConflictPhone()
  // The main form now holds FULL and the code from the binding form. Signing in again builds the
  // same key from them, which is how the remembered list is found.
  expect([offered, signIn.state.get().stage, signIn.fields.get().phone]).toEqual([[3], 'main', FULL])
  // the list was closed without a choice; the code was already used, but opens the list again
  await signIn.signInWithSmsCode()
  expect([offered, error()]).toEqual([[3, 3], undefined])
})

test('the sign-in starts over if the time for binding a phone number has expired', async () => {
  const { submitCode, signIn, error } = openPage()
  await submitCode(MUST_BIND)
  app.service.faults.add({ path: '/login/bindPhone', refuse: { code: 401, status: 401, message: '绑定凭证已过期' } })
  signIn.edit({ bindPhone: FREE, bindCode: '123456' })
  await signIn.bindPhoneAndSignIn()
  expect(signIn.state.get()).toMatchObject({ stage: 'main', status: 'failure', bindTicket: undefined })
  // The 401 is about the bind ticket and not the access token, so it must not set off a token
  // refresh.
  expect([error(), requests().includes('/login/refresh')]).toEqual(['绑定凭证已过期', false])
})

test('other actions do not interrupt a running sign-in, and a closed page does not complete it', async () => {
  const { signIn, page, opened, status } = openPage()
  // The delay keeps the first sign-in running while the other actions are tried.
  app.service.faults.add({ path: '/login/loginWithSms', delay: 30 })
  signIn.edit({ phone: ONE })
  await signIn.sendSignInCode()
  signIn.edit({ code: '123456' })
  const first = signIn.signInWithSmsCode()
  signIn.toggleSignInMode()
  // Without this box, sending a code is refused with an error, which must leave the status at
  // "loading".
  signIn.setAdultConfirmed(false)
  await signIn.sendSignInCode()
  expect(status()).toBe('loading')
  // Ticked again, so that only the running request can be what stops the second sign-in.
  signIn.setAdultConfirmed(true)
  await signIn.signInWithSmsCode()
  // Closed before the answer arrives: the tokens in it must neither be stored nor open a route.
  page.alive = false
  await first
  expect(requests().filter((path) => path === '/login/loginWithSms')).toHaveLength(1)
  expect([opened, await session.readAccessToken()]).toEqual([[], undefined])
})

test('the WeChat sign-in only accepts an answer to its own request', async () => {
  const { signIn, answer, starts, error, status } = openPage()
  const weChat = { provider: 'wechat', errorCode: 0, code: 'c1', state: 'auth' } as const
  // Nothing has been started yet, so no mark is expected and the answer is dropped.
  await answer(weChat)
  await signIn.startThirdPartySignIn('wechat')
  // Now a mark is expected, but "auth" is a different one.
  await answer(weChat)
  expect([requests(), status()]).toEqual([[], 'idle'])
  await answer({ ...weChat, state: starts[0] ?? '' })
  await vi.waitFor(() => expect(signIn.state.get()).toMatchObject({ stage: 'bindPhone', bindProof: 'wechat' }))

  signIn.leaveBinding()
  await signIn.startThirdPartySignIn('wechat')
  // A cancellation may come back without a mark. With errorCode 0, the same empty mark would be
  // ignored.
  await answer({ ...weChat, errorCode: -2, code: '', state: '' })
  expect(error()).toBe('已取消微信登录')
})

test('the QQ sign-in accepts an answer with a token and an id', async () => {
  const { signIn, answer } = openPage()
  // The token and the id are exchanged directly, without a code as for WeChat.
  await answer({ provider: 'qq', accessToken: 't', openId: 'o' })
  await vi.waitFor(() => expect(signIn.state.get()).toMatchObject({ stage: 'bindPhone', bindProof: 'qq' }))
})
