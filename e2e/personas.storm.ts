import { tapAndCheck } from './storm/claims'
import type { Person, StormPart } from './storm/person'
import { write } from './storm/words'

const personasOf = ({ service, userId }: Person) => service.state.people.get(userId)?.personas ?? []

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
      const others = personasOf(person).filter(({ is_active }) => !is_active)
      if (others.length === 0) return addAndSave(person)
      const { id } = person.chance.pick(others)
      await tapAndCheck(person, person.page.getByTestId(`persona-${id}`).getByRole('button').first(), {
        told: person.page.getByText(/^已切换到/),
        isTrue: () => personasOf(person).some((persona) => persona.id === id && persona.is_active),
      })
    },
  },

  /** Saves all drafts, because a draft of a stored persona also contains the stored words. */
  async settle(person) {
    const { page } = person
    await page.goto('/globalSetting')
    await openPersonas(person)
    const cards = page.getByRole('button', { name: '编辑' })
    for (let index = await cards.count(); index >= 0; index--) {
      await (index > 0 ? cards.nth(index - 1) : page.getByRole('button', { name: '新增人设' }).first()).click()
      if (await field(person, '人设名称').inputValue()) await save(person)
      else await page.goBack()
      // waits for the end of the closing animation, too
      await page.locator('[role=dialog]').first().waitFor({ state: 'detached' })
    }
    // time for storing the last one
    await page.waitForTimeout(1500)
  },

  texts: (person) => personasOf(person).map(({ persona_prompt }) => persona_prompt),

  balance(person) {
    const personas = personasOf(person)
    const active = personas.filter(({ is_active }) => is_active).length
    return personas.length > 0 && active !== 1 ? [`${active} current personas`] : []
  },
} satisfies StormPart
