import type { Person, StormPart } from './storm/person'

const FRIEND = '10001'

/** The request ids of all actions with the pet. Each of them is carried out once. */
const acts = new WeakMap<Person['context'], Set<string>>()
/** The possible names of the pet: the last one that was certainly saved, and later ones whose outcome is unknown. */
const names = new WeakMap<Person['context'], string[]>()

async function visit({ page }: Person) {
  await page.goto(`/dezIVPet?model_id=${FRIEND}`)
  const adopt = page.getByTestId('pet-adopt')
  const feed = page.getByTestId('pet-care-FEED')
  await adopt.or(feed).waitFor()
  if (await adopt.isVisible()) await adopt.click()
  await feed.waitFor()
}

const headingOf = ({ page }: Person) => page.getByTestId('pet-page').getByRole('heading', { level: 2 })

/** The kitten that people share with a friend. */
export default {
  prepare({ service, userId, context }) {
    service.state.phone.befriend(userId, FRIEND)
    const ids = new Set<string>()
    acts.set(context, ids)
    names.set(context, ['糯团'])
    context.on('request', (request) => {
      if (request.url().endsWith('/deziv/pet/action')) ids.add(JSON.parse(request.postData() ?? '{}').requestId)
    })
  },

  moves: {
    async 'look after the kitten'(person) {
      await visit(person)
      // only one action, because three in quick succession would look like a flood of requests
      person.count('cares', 1)
      const care = person.chance.pick(['FEED', 'PLAY', 'REST'])
      await person.page.getByTestId(`pet-care-${care}`).click({ clickCount: 2 })
    },
    async 'feed it and leave'(person) {
      await visit(person)
      person.count('cares', 1)
      await person.page.getByTestId('pet-care-FEED').click()
      await person.page.waitForTimeout(person.chance.between(0, 800))
      await person.page.goto('/simPhone')
    },
    async 'give it a name while it plays'(person) {
      const { page, context } = person
      await visit(person)
      person.count('cares', 1)
      await page.getByTestId('pet-care-PLAY').click()
      const name = `猫${person.count('names', 1)}`
      await page.getByTestId('pet-rename').click()
      await page.getByTestId('change-text').fill(name)
      names.get(context)?.push(name)
      await page.getByTestId('change-text-save').click({ clickCount: 2 })
      await headingOf(person).getByText(name, { exact: true }).waitFor()
      names.set(context, [name])
    },
    async 'dress it'(person) {
      const { page, chance } = person
      await visit(person)
      await page.getByLabel('装扮').click()
      const sheet = page.getByTestId('pet-wardrobe')
      await sheet.getByText(chance.pick(['蜜桃蝴蝶结', '薄荷蝴蝶结', '不佩戴'])).click({ clickCount: 2 })
      await sheet.getByLabel('关闭').click()
    },
  },

  async settle(person) {
    await visit(person)
    const name = (await headingOf(person).textContent()) ?? ''
    if (!names.get(person.context)?.includes(name)) person.tell(`the kitten has an old name again: ${name}`)
  },

  balance(person) {
    const [taps, done] = [person.count('cares'), acts.get(person.context)?.size ?? 0]
    return done > taps ? [`looked after the kitten ${done} times with ${taps} taps`] : []
  },
} satisfies StormPart
