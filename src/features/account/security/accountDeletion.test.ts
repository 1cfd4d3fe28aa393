/*
 * Runs the deletion of an account against the test service, from the tap to the sign-out, with the
 * dialogs replaced by fixed answers. `openSettings` builds a page and its dialogs, and each tap
 * calls `deleteAccount` with that same page object. The tests then compare the requests seen by
 * the service, the session, the toast and the calls of `router.go`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { router } from '@/core/router'
import { session } from '@/core/session'
import { runTestService } from '@/core/testKit'
import { toastSlot } from '@/ui/feedback/slots'
import { type AccountDeletionSnapshot, deleteAccount, readDeletionSnapshot } from './accountDeletion'

const app = runTestService()
/**
 * The spy replaces the navigation and is shared by all tests here, so its calls are cleared before
 * each one.
 */
const go = vi.spyOn(router, 'go').mockImplementation(() => {})
beforeEach(() => {
  go.mockClear()
  toastSlot.clear()
})

/**
 * `undefined` is allowed explicitly, as it stands for a dialog that was closed without an answer.
 */
interface Answers {
  notice?: boolean | undefined
  word?: boolean | undefined
}

function openSettings(answers: Answers = {}) {
  // A key given as `undefined` still overrides the default `true` in the spread. `{ notice:
  // undefined }` therefore stays unanswered, while a missing key means yes.
  const { notice, word } = { notice: true, word: true, ...answers }
  const shown: AccountDeletionSnapshot[] = []
  const page = { alive: true }
  const tap = () =>
    deleteAccount(page, {
      async showNotice(snapshot) {
        shown.push(snapshot)
        return notice
      },
      askForWord: async () => word,
      showProgress: (_, answer) => answer,
    })
  // `page` is returned so that a test can set `alive` to false while a tap is running.
  return { page, shown, tap }
}

const requests = () => app.service.seen.map(({ method, path }) => `${method} ${path}`)
const DELETION = 'POST /user/logout-account'

test('two taps delete the account once, sign the user out, and show the cooling-off period', async () => {
  const { tap, shown } = openSettings()
  // Has to be read before the taps, because signing out removes the tokens.
  const refreshToken = await session.readRefreshToken()
  app.service.faults.add({ path: '/user/logout-account/snapshot', delay: 5 })
  // The second call starts before the first has finished. It finds the page in `asking` and
  // returns, so the notice is shown once.
  await Promise.all([tap(), tap()])
  expect(shown).toHaveLength(1)
  expect(app.service.seen.find(({ path }) => path === '/user/logout-account')?.body).toEqual({
    refresh_token: refreshToken,
  })
  expect(await session.readAccessToken()).toBeUndefined()
  expect(toastSlot.get()?.text).toBe(`账号已进入 ${shown[0]?.coolOffDays} 天冷静期，期间登录即可取消注销`)
  expect(go).toHaveBeenCalledWith('/loginPage')
})

test.each([{ notice: undefined }, { notice: false }, { word: undefined }, { word: false }])(
  'the account is not deleted without both confirmations: %j',
  async (answers) => {
    await openSettings(answers).tap()
    expect([requests().includes(DELETION), await session.readUserId()]).toEqual([false, '20001'])
  },
)

// The refusal ends the deletion before the sign-out, so the user id remains and no navigation
// happens.
test("a refused deletion leaves the user signed in and shows the service's reason", async () => {
  const { tap } = openSettings()
  app.service.faults.add({ path: '/user/logout-account', refuse: { code: 400, message: '你还有未完成的订单' } })
  await tap()
  expect([toastSlot.get()?.text, await session.readUserId(), go.mock.calls]).toEqual([
    '你还有未完成的订单',
    '20001',
    [],
  ])
})

test('leaving the page stops the questions, but a completed deletion is always reported', async () => {
  const left = openSettings()
  app.service.faults.add({ path: '/user/logout-account/snapshot', delay: 5, times: 1 })
  const first = left.tap()
  // Runs while the snapshot is still on its way. When it arrives, the check of `alive` comes
  // before the notice, so nothing is shown.
  left.page.alive = false
  await first
  expect(left.shown).toEqual([])

  const page = { alive: true }
  app.service.faults.add({ path: '/user/logout-account', delay: 20 })
  await deleteAccount(page, {
    showNotice: async () => true,
    async askForWord() {
      // The timer fires only after the answer `true` has been passed on, so the page is left while
      // the request is pending. Setting `alive` directly would stop the deletion before it is
      // sent.
      setTimeout(() => {
        page.alive = false
      })
      return true
    },
    showProgress: (_, answer) => answer,
  })
  expect([await session.readAccessToken(), toastSlot.get()?.text, go.mock.calls]).toEqual([
    undefined,
    '账号已进入 7 天冷静期，期间登录即可取消注销',
    [['/loginPage']],
  ])
})

// Unreadable or missing days become 7, missing counts become 0, and 12.9 is cut to 12.
test.each([
  [{}, { coolOffDays: 7, agentCount: 0, energy: 0 }],
  [
    { coolOffDays: '15', energy: 12.9, agentCount: '2' },
    { coolOffDays: 15, energy: 12, agentCount: 2 },
  ],
  [
    { coolOffDays: 'bald', agentCount: null },
    { coolOffDays: 7, agentCount: 0 },
  ],
])('reads the data for the deletion notice from %j', (data, expected) => {
  // Compares only the named fields, so the rows can leave out the coins.
  expect(readDeletionSnapshot(data)).toMatchObject(expected)
})
