import type { Person, StormPart } from './storm/person'
import { write } from './storm/words'

async function openPersonas({ page }: Person) {
  const isThere = new URL(page.url()).pathname === '/globalSetting'
  if (!isThere || (await page.getByRole('dialog').count()) > 0) await page.goto('/globalSetting')
  await page.getByRole('button', { name: '新增人设' }).first().waitFor()
}

const field = ({ page }: Person, label: string) => page.getByLabel(label, { exact: false })

const writeBackground = (person: Person) => write(person, field(person, '背景与性格'), ' ')

const save = ({ page }: Person) => page.getByRole('dialog').getByRole('button', { name: '保存' }).click()

async function add(person: Person) {
  await openPersonas(person)
  await person.page.getByRole('button', { name: '新增人设' }).first().click()
  await field(person, '人设名称').fill('风暴里的我')
  await field(person, '你的姓名').fill('阿遥')
  await person.page.getByRole('dialog').getByRole('button', { name: '其他' }).click()
  await writeBackground(person)
}

async function addAndSave(person: Person) {
  await add(person)
  await save(person)
}

export default {
  moves: {
    'write a persona': addAndSave,
    async 'write half a persona and leave'(person) {
      await add(person)
      await person.page.goto('/home')
    },
    async 'write on'(person) {
      await openPersonas(person)
      const own = person.page.getByRole('button', { name: '编辑' })
      if ((await own.count()) > 0) {
        await own.last().click()
        await writeBackground(person)
      } else await add(person)
      await save(person)
    },
    async 'be somebody else'(person) {
      await openPersonas(person)
      const cards = person.page.getByTestId(/^persona-/)
      if ((await cards.count()) === 0) await addAndSave(person)
      const place = Math.floor(person.chance.between(0, await cards.count()))
      await cards.nth(place).getByRole('button').first().click()
    },
  },

  /** A draft of a stored persona holds the stored words too: all are saved, and none lies on the device any more. */
  async settle(person) {
    const { page } = person
    await page.goto('/globalSetting')
    await openPersonas(person)
    const cards = page.getByRole('button', { name: '编辑' })
    for (let place = await cards.count(); place >= 0; place--) {
      await (place > 0 ? cards.nth(place - 1) : page.getByRole('button', { name: '新增人设' }).first()).click()
      if (await field(person, '人设名称').inputValue()) await save(person)
      else await page.goBack()
      // also one that is on its way out
      await page.locator('[role=dialog]').first().waitFor({ state: 'detached' })
    }
    // until the last one is stored
    await page.waitForTimeout(1500)
  },

  texts: ({ service, userId }) =>
    (service.state.people.get(userId)?.personas ?? []).map(({ persona_prompt }) => persona_prompt),

  balance({ service, userId }) {
    const personas = service.state.people.get(userId)?.personas ?? []
    const active = personas.filter(({ is_active }) => is_active).length
    return personas.length > 0 && active !== 1 ? [`${active} current personas`] : []
  },
} satisfies StormPart
