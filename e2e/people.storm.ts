import { lookUp, tapAndCheck } from './storm/claims'
import type { Person, StormPart } from './storm/person'

async function openOwnPage({ page }: Person) {
  if (new URL(page.url()).pathname !== '/home') await page.goto('/home')
  await page.getByText('我的', { exact: true }).click()
  await page.getByTestId('profile-tab').waitFor()
}

async function openFans(person: Person) {
  await openOwnPage(person)
  await person.page.getByText('粉丝', { exact: true }).click()
  await person.page.locator('[data-testid^=person-]').first().waitFor()
}

async function openAgent(person: Person) {
  await openFans(person)
  await person.page.locator('[data-testid^=person-]').first().click()
  await person.page.getByText('作者智能体').waitFor()
  await person.page.locator('section button:has(img)').last().click()
  await person.page.getByTestId('agent-page').waitFor()
}

export default {
  moves: {
    async 'follow somebody back'(person) {
      await openFans(person)
      const rows = person.page.locator('li').getByRole('button', { name: /^(回关|已关注)$/ })
      await rows.nth(person.chance.pick([0, 1])).click()
    },
    async 'change one mind'(person) {
      await openFans(person)
      const button = person.page
        .locator('li')
        .getByRole('button', { name: /^(回关|已关注)$/ })
        .first()
      await button.click()
      await button.click()
    },
    async 'like an agent'(person) {
      await openAgent(person)
      await person.page.getByTestId('agent-page').getByLabel(/^喜欢/).first().click()
    },
    async 'introduce oneself'(person) {
      await openOwnPage(person)
      await person.page.getByLabel('编辑资料').click()
      const words = person.newWords()
      await person.page.getByLabel('个人介绍').fill(words)
      await tapAndCheck(person, person.page.getByText('保存', { exact: true }), {
        told: person.page.getByTestId('profile-tab').getByText(words),
        isTrue: async () => (await lookUp(person, '/user/getUserInfo')).user_introduce === words,
      })
    },
    async 'wear a title'(person) {
      const { page } = person
      await page.goto('/titleCenter')
      const button = page.getByRole('button', { name: '佩戴', exact: true }).first()
      const takeOff = page.getByLabel('取消佩戴')
      const isWorn = async () => Boolean((await lookUp(person, '/title/mine')).equipped_title)
      await button.or(takeOff).first().waitFor()
      if (await takeOff.isVisible())
        await tapAndCheck(person, takeOff, {
          told: page.getByText('已取消佩戴'),
          isTrue: async () => !(await isWorn()),
        })
      await tapAndCheck(person, button, { told: page.getByText(/^已佩戴「/), isTrue: isWorn })
    },
    async 'leave an unsaved name'(person) {
      await openOwnPage(person)
      await person.page.getByLabel('编辑资料').click()
      await person.page.getByLabel('昵称').fill('没想好')
      await person.page.goBack()
      await person.page.getByText('放弃', { exact: true }).click()
    },
  },

  /** Compares the list of fans with the service. */
  async settle(person) {
    await person.page.goto('/home')
    await openFans(person)
    await person.page.waitForTimeout(1500)
    const follows = person.service.state.people.get(person.userId)?.follows
    for (const row of await person.page.locator('li:has([data-testid^=person-])').all()) {
      const id = (await row.locator('[data-testid^=person-]').getAttribute('data-testid'))?.replace('person-', '') ?? ''
      const isShown = (await row.getByRole('button', { name: '已关注' }).count()) > 0
      if (isShown !== follows?.has(id)) person.tell(`${id} reads as ${isShown ? 'followed' : 'not followed'}`)
    }
  },
} satisfies StormPart
