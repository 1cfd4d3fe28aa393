import { claimSaved, tapAndCheck } from './storm/claims'
import { readKept } from './storm/kept'
import type { Person, StormPart } from './storm/person'
import { write } from './storm/words'

const FIELDS = ['introduction', 'sceneSetting', 'playerRole', 'directorRules'] as const

async function openEditor(person: Person, id = 'new') {
  const { page } = person
  await page.goto(id === 'new' ? '/stories/editor' : `/stories/editor/${id}`)
  const form = page.getByTestId('story-introduction')
  const stored = page.getByText('用已保存的')
  await form.or(stored).first().waitFor()
  if (!(await stored.isVisible())) return
  for (const [name, text] of await readKept(person, 'story')) if (name === id) person.forget(text)
  await stored.click()
  await form.waitFor()
}

const writeSomewhere = (person: Person) =>
  write(person, person.page.getByTestId(`story-${person.chance.pick([...FIELDS])}`))

const storiesOf = ({ service, userId }: Person) =>
  [...service.state.stories.values()].filter(({ authorId }) => authorId === userId)

/** What the service holds of the person's stories. */
const storedForms = (person: Person) => storiesOf(person).map(({ form }) => JSON.stringify(form ?? ''))

async function save(person: Person) {
  const { page } = person
  const claim = await claimSaved(person, page.getByText('草稿已保存'), () => storedForms(person))
  await tapAndCheck(person, page.getByTestId('story-save-draft'), claim, { clickCount: 2 })
}

async function openOne(person: Person) {
  const drafts = storiesOf(person).filter(({ status }) => status === 'DRAFT')
  await openEditor(person, drafts.length > 0 ? person.chance.pick(drafts).id : 'new')
}

export default {
  moves: {
    async 'begin a story'(person) {
      await openEditor(person)
      await writeSomewhere(person)
      await save(person)
    },
    async 'write on and save'(person) {
      await openOne(person)
      await writeSomewhere(person)
      await save(person)
    },
    async 'write and close the app'(person) {
      await openOne(person)
      await writeSomewhere(person)
      await person.page.goto('/home')
    },
    async 'save while writing'(person) {
      await openOne(person)
      await writeSomewhere(person)
      await person.page.getByTestId('story-save-draft').click()
      await writeSomewhere(person)
      await save(person)
    },
  },

  /** Saves what is still on the device, as its author would do. */
  async settle(person) {
    await person.page.goto('/home')
    for (const [id] of await readKept(person, 'story')) {
      await openEditor(person, id)
      await save(person)
    }
  },

  texts: storedForms,
} satisfies StormPart
