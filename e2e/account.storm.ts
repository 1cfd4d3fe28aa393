import type { Person, StormPart } from './storm/person'

const accountOf = ({ service, userId }: Person) => service.state.people.get(userId)

const isSignedOut = ({ page }: Person) => new URL(page.url()).pathname === '/loginPage'

/** By password: a texted code is sent once a minute only, and all people here share one number. */
async function signIn(person: Person) {
  const { page } = person
  const { account = '', password = '' } = accountOf(person) ?? {}
  const field = page.getByTestId('login-account-input')
  await page.getByTestId('login-mode-switch').waitFor()
  if (!(await field.isVisible())) await page.getByTestId('login-mode-switch').click()
  await field.fill(account)
  await page.getByTestId('login-password-input').fill(password)
  const empty = page.getByRole('checkbox', { checked: false })
  while ((await empty.count()) > 0) await empty.first().click()
  await page.getByTestId('login-submit').click({ clickCount: 2 })
  await page.waitForURL((url) => url.pathname !== '/loginPage')
}

/** Nobody else's moves lead anywhere until this has worked. */
async function comeBack(person: Person) {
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
      await person.page.getByTestId('account-deletion-word').fill('注')
      await person.page.getByRole('dialog').getByText('取消', { exact: true }).click()
    },
    async 'name somebody to call'(person) {
      const { page } = person
      await page.goto('/setting/emergencyContact')
      await page.getByTestId('emergency-contact-name').fill('妈妈')
      await page.getByTestId('emergency-contact-phone').fill('13700000000')
      await page.getByRole('button', { name: '朋友' }).click()
      await page.getByTestId('emergency-contact-save').click({ clickCount: 2 })
      await page.waitForTimeout(person.chance.between(0, 1500))
    },
    async 'let somebody in again'(person) {
      await person.page.goto('/blockedUsers')
      await person.page.getByLabel('解除拉黑').first().click({ clickCount: 2 })
    },
  },

  settlesFirst: true,

  async settle(person) {
    const isKnown = person.page.getByText('消息', { exact: true })
    await person.page.getByTestId('login-mode-switch').or(isKnown).first().waitFor()
    await comeBack(person)
  },

  balance: (person) => (accountOf(person)?.leavesAt ? ['the account is being deleted'] : []),
} satisfies StormPart
