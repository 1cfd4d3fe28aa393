import type { Person, StormPart } from './storm/person'

const purseOf = ({ service, userId }: Person) => service.state.people.get(userId)?.purse

async function beAt({ page }: Person, location: string) {
  if (new URL(page.url()).pathname !== location) await page.goto(location)
}

/** Buys a theme or puts it on, whatever its button says. */
async function dressUp(person: Person, taps: number) {
  await beAt(person, '/simPhoneThemes')
  const { page, chance } = person
  await page.getByTestId(`theme-${chance.pick([1, 2, 3, 4, 5, 6, 7, 8, 9, 10])}`).click({ clickCount: taps })
  const buy = page.getByTestId('theme-buy')
  if (
    await buy.waitFor({ timeout: 1500 }).then(
      () => true,
      () => false,
    )
  )
    await buy.click({ clickCount: taps })
}

async function carry(person: Person) {
  await beAt(person, '/simPhone')
  const { page, chance } = person
  const icons = page.locator('[data-location="/simPhone"] li')
  await icons.first().waitFor()
  if ((await icons.count()) !== 11) person.count('incomplete desktops', 1)
  const boxes = await Promise.all(
    [icons.nth(chance.pick([0, 3, 6, 10])), icons.nth(chance.pick([1, 4, 9]))].map((icon) => icon.boundingBox()),
  )
  const [from, to] = boxes.map((box) => box && ([box.x + box.width / 2, box.y + box.height / 2] as const))
  if (!from || !to) return
  await page.mouse.move(...from)
  await page.mouse.down()
  await page.waitForTimeout(600)
  await page.mouse.move(...to, { steps: 3 })
  await page.mouse.up()
}

export default {
  prepare(person) {
    purseOf(person)?.book('energy', 5000, '开户')
  },

  moves: {
    'dress up': (person) => dressUp(person, 1),
    'dress up with two taps': (person) => dressUp(person, 2),
    async 'dress up and leave'(person) {
      await dressUp(person, 1)
      await person.page.goto('/simPhone')
    },
    'carry an icon': carry,
    async 'finish arranging'(person) {
      await carry(person)
      await person.page.getByText(person.chance.pick(['完成', '恢复默认'])).click()
    },
    async 'switch something'(person) {
      await beAt(person, '/simPhoneSettings')
      const names = ['night-mode', 'classic-desktop', 'bracket-narration', 'agent-voice']
      await person.page
        .getByTestId(`${person.chance.pick(names)}-switch`)
        .click({ clickCount: person.chance.pick([1, 2]) })
    },
    async 'choose a model'(person) {
      await beAt(person, '/simPhoneSettings')
      await person.page.getByTestId(`reply-model-${person.chance.pick(['DEEPSEEK_V4', 'GEMINI'])}`).click()
    },
    async 'choose a wallpaper'(person) {
      await beAt(person, '/simPhoneSettings')
      const name = person.chance.pick(['流光', '绒夜', '深海', '石墨'])
      await person.page.getByRole('button', { name, exact: true }).click()
    },
  },

  balance(person) {
    const bought = purseOf(person)
      ?.ledger('energy')
      .filter(({ reason, change }) => reason.startsWith('购买') && change < 0)
      .map(({ reason }) => reason)
    if (!bought) return ['no purse']
    return [
      ...(new Set(bought).size < bought.length ? ['a theme was paid twice'] : []),
      ...(person.count('incomplete desktops') > 0 ? ['apps are missing on the desktop'] : []),
    ]
  },
} satisfies StormPart
