import type { Person, StormPart } from './storm/person'

async function openFeed({ page }: Person) {
  if (new URL(page.url()).pathname !== '/home') await page.goto('/home')
  await page.getByText('首页', { exact: true }).click()
  await page.getByTestId('feed-pager').waitFor()
}

async function search({ page, chance }: Person) {
  if (new URL(page.url()).pathname !== '/searchPage') await page.goto('/searchPage')
  await page.getByTestId('search-input').fill(chance.pick(['雨', '海', '夜', '不在这里']))
  await page.getByTestId('search-input').press('Enter')
}

/** Nothing is written here. It finds pages that hang or break, and repeated requests. */
export default {
  moves: {
    async 'turn the cards'(person) {
      await openFeed(person)
      const pager = person.page.getByTestId('feed-pager')
      for (let card = 0; card < 4; card++) {
        await pager.evaluate((list) => list.scrollBy({ top: list.clientHeight, behavior: 'smooth' }))
        await person.page.waitForTimeout(person.chance.between(200, 900))
      }
    },
    async 'see other cards'(person) {
      await openFeed(person)
      await person.page.getByRole('button', { name: '换一批' }).click({ clickCount: 2 })
    },
    async 'like with two taps'(person) {
      await openFeed(person)
      await person.page
        .getByRole('button', { name: /^(喜欢|取消喜欢)/ })
        .first()
        .click({ clickCount: 2 })
    },
    search,
    async 'look for people'(person) {
      await search(person)
      await person.page.getByRole('tab').last().click()
    },
    async 'read the rankings'(person) {
      await person.page.goto('/rank')
      await person.page
        .getByRole('tab')
        .nth(person.chance.pick([0, 1]))
        .click()
      await person.page
        .getByTestId('ranking-list')
        .first()
        .evaluate((list) => list.scrollTo(0, list.scrollHeight))
    },
  },
} satisfies StormPart
