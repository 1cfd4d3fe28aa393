/*
 * Supplies moves by which a person signs out and in, stops just short of deleting the account,
 * saves an emergency contact and unblocks somebody. The moves act through the page, while
 * `accountOf` reads the same account straight from the service's state, which gives the
 * credentials for signing in and the facts to compare with what the page says. `comeBack` is the
 * way back for anybody who is signed out, and `settle` runs it too.
 */
import { lookUp, tapAndCheck } from './storm/claims'
import type { Person, StormPart } from './storm/person'

const accountOf = ({ service, userId }: Person) => service.state.people.get(userId)

const isSignedOut = ({ page }: Person) => new URL(page.url()).pathname === '/loginPage'

/**
 * Signs in with the password, because codes are sent only once a minute, and all people here share one phone number.
 */
async function signIn(person: Person) {
  const { page } = person
  const { account = '', password = '' } = accountOf(person) ?? {}
  const field = page.getByTestId('login-account-input')
  await page.getByTestId('login-mode-switch').waitFor()
  // After a refused attempt the password form may still be open, so the switch is clicked only
  // while the account field is hidden.
  if (!(await field.isVisible())) await page.getByTestId('login-mode-switch').click()
  await field.fill(account)
  await page.getByTestId('login-password-input').fill(password)
  // The locator is looked up anew at each use: a ticked box no longer matches, so `first()` moves
  // on to the next one and the loop ends when none is left.
  const empty = page.getByRole('checkbox', { checked: false })
  while ((await empty.count()) > 0) await empty.first().click()
  await page.getByTestId('login-submit').click({ clickCount: 2 })
  await page.waitForURL((url) => url.pathname !== '/loginPage')
}

/** Signs in again. Until this has worked, all other moves fail. */
async function comeBack(person: Person) {
  // Does nothing for a person who is signed in. A refusal is noted with the first line of its
  // error and not thrown, so the next attempt follows, up to ten.
  for (let attempt = 0; attempt < 10 && isSignedOut(person); attempt++) {
    person.note('  signs in')
    await signIn(person).catch((error) => person.note(`  refused: ${String(error).split('\n', 1)[0]}`))
  }
}

async function openSettings({ page }: Person) {
  if (new URL(page.url()).pathname !== '/setting') await page.goto('/setting')
  await page.getByText('退出登录').waitFor()
}

export default {
  prepare(person) {
    const account = accountOf(person)
    if (!account) return
    account.password ??= 'lanting1'
    const others = [...person.service.state.people.keys()].filter((id) => id !== account.id)
    // Gives 'let somebody in again' people to unblock. With 20 accounts there are 19 others, and
    // those at index 4 to 18 get blocked; with fewer than 15 others, all of them are.
    for (const id of others.slice(-15)) account.blocked.set(id, Date.now())
  },

  moves: {
    async 'sign out and in again'(person) {
      await openSettings(person)
      await person.page.getByText('退出登录').click()
      await person.page.getByRole('dialog').getByText('退出', { exact: true }).click()
      await person.page.waitForURL('**/loginPage')
      await comeBack(person)
    },
    async 'sign in'(person) {
      await comeBack(person)
    },
    async 'nearly leave for good'(person) {
      await openSettings(person)
      await person.page.getByText('注销账号').click({ clickCount: 2 })
      await person.page.getByText('继续注销').click({ clickCount: 2 })
      // The word is only begun and the dialog then cancelled, so `leavesAt` must stay empty, which
      // `balance` checks.
      await person.page.getByTestId('account-deletion-word').fill('注')
      await person.page.getByRole('dialog').getByText('取消', { exact: true }).click()
    },
    async 'name somebody to call'(person) {
      const { page } = person
      await page.goto('/setting/emergencyContact')
      // Both limits have eight digits, so the number always has eleven. As it is random, a contact
      // saved earlier is unlikely to pass the check below.
      const phone = `137${Math.round(person.chance.between(10_000_000, 99_999_999))}`
      await page.getByTestId('emergency-contact-name').fill('妈妈')
      await page.getByTestId('emergency-contact-phone').fill(phone)
      await page.getByRole('button', { name: '朋友' }).click()
      const claim = {
        told: page.getByText('紧急联系人已保存'),
        isTrue: async () => (await lookUp(person, '/user/emergency-contact')).phone === phone,
      }
      await tapAndCheck(person, page.getByTestId('emergency-contact-save'), claim, { clickCount: 2 })
    },
    async 'let somebody in again'(person) {
      const { page } = person
      await page.goto('/blockedUsers')
      const blocked = accountOf(person)?.blocked
      // `blocked` is the service's own map, so counting it again after the tap shows whether an
      // entry has really gone.
      const before = blocked?.size ?? 0
      await page.getByLabel('解除拉黑').first().click({ clickCount: 2 })
      const claim = { told: page.getByText(/^已解除对/), isTrue: () => (blocked?.size ?? 0) < before }
      await tapAndCheck(person, page.getByRole('button', { name: '解除', exact: true }), claim)
    },
  },

  settlesFirst: true,

  async settle(person) {
    const isKnown = person.page.getByText('消息', { exact: true })
    // Either text shows that the app has chosen between the login page and the inside. Before
    // that, the path that `isSignedOut` reads may still change.
    await person.page.getByTestId('login-mode-switch').or(isKnown).first().waitFor()
    await comeBack(person)
  },

  balance: (person) => (accountOf(person)?.leavesAt ? ['the account is being deleted'] : []),
} satisfies StormPart
