import { storyBook } from '#service/shared/storyBook'
import type { Person, StormPart } from './storm/person'
import { tapIfThere } from './storm/taps'
import { write } from './storm/words'

/** Commands that make the stand-in's turn fail or behave differently. */
const COURSES = ['', '', '', '', '#失败 ', '#无尾 ', '#断线 ', '#错误 500 ', '#拒绝 40201 ', '#部分 ', '#弃稿 ']

const purseOf = ({ service, userId }: Person) => service.state.people.get(userId)?.purse
const savesOf = ({ service, userId }: Person) =>
  [...service.state.storySaves.values()].filter((save) => save.userId === userId)

const isPlaying = ({ page }: Person) => new URL(page.url()).pathname.startsWith('/stories/chat/')

async function openSave(person: Person, id = person.chance.pick(savesOf(person)).id) {
  await person.page.goto(`/stories/chat/${id}`)
  await person.page.getByTestId('story-input').waitFor()
  await person.page.getByTestId('story-messages').click({ position: { x: 20, y: 20 } })
  person.note(`  in the save ${id}`)
}

const bePlaying = async (person: Person) => isPlaying(person) || (await openSave(person))

/** Retries or dismisses a failed turn, because a new line would replace it. */
async function clearFailure({ page }: Person) {
  const input = page.getByTestId('story-input')
  // clickable when no scene is being written
  await input.click()
  if (!(await page.getByTestId('story-failed-turn').isVisible())) return
  const hasText = (await input.inputValue()) !== ''
  await page.getByTestId(hasText ? 'story-retry-turn' : 'story-dismiss-turn').click()
  if (hasText) throw new Error('the line that failed goes first')
}

async function goOn(person: Person) {
  await bePlaying(person)
  person.count('turns', 1)
  await tapIfThere(person.page.getByTestId('story-continue'), { clickCount: 2 })
}

/** Makes sure that the game has gone on after the opening, which can't be regenerated. */
async function bePastOpening(person: Person) {
  await bePlaying(person)
  const { page, service } = person
  const id = new URL(page.url()).pathname.split('/').at(-1) ?? ''
  if (service.state.storySaves.get(id)?.lines.some(({ source }) => source !== 'OPENING')) return
  await goOn(person)
  await page.locator('[role=log][aria-busy=false]').waitFor()
}

async function say(person: Person) {
  await bePlaying(person)
  await clearFailure(person)
  const input = person.page.getByTestId('story-input')
  const isEmpty = (await input.inputValue()) === ''
  await write(person, input, isEmpty ? person.chance.pick(COURSES) : ' ')
  // a turn that was retried may have failed again
  if (await person.page.getByTestId('story-failed-turn').isVisible()) throw new Error('the line that failed goes first')
  person.count('turns', 1)
  await person.page.getByTestId('story-send').click({ clickCount: 2 })
}

export default {
  prepare(person) {
    const { service, userId } = person
    purseOf(person)?.book('energy', 5000, '开户')
    const user = service.state.people.get(userId)
    const book = storyBook(service.state, Date.now)
    for (const story of ['50001', '50002']) if (user) book.begin(user, story)
  },

  moves: {
    say,
    async 'say and read'(person) {
      await say(person)
      await person.page.waitForTimeout(person.chance.between(1000, 4000))
    },
    async 'say and leave at once'(person) {
      await say(person)
      await person.page.goBack()
    },
    async 'say and close the app'(person) {
      await say(person)
      await person.page.goto('/home')
    },
    'go on': goOn,
    async 'take a suggestion'(person) {
      await bePlaying(person)
      person.count('turns', 1)
      await tapIfThere(person.page.getByTestId('story-suggestion-0'), { clickCount: 2 })
    },
    async 'have it written anew'(person) {
      await bePastOpening(person)
      await person.page.locator('[data-testid^=story-message-]').last().click({ button: 'right' })
      await person.page.getByTestId('story-action-regenerate').click()
      person.count('turns', 1)
      await person.page.getByTestId('story-confirm').click({ clickCount: 2 })
    },
    'open another save': openSave,
    async 'begin anew'(person) {
      await bePlaying(person)
      await person.page.getByTestId('story-open-saves').click()
      await person.page.getByTestId('story-save-new').click({ clickCount: 2 })
    },
  },

  /** Opens each game, which makes the app ask for the outcome of unfinished turns. */
  async settle(person) {
    for (const { id } of savesOf(person)) {
      await openSave(person, id)
      await person.page.waitForTimeout(800)
      await person.page.locator('[role=log][aria-busy=false]').waitFor({ timeout: 60_000 })
    }
  },

  texts: (person) =>
    savesOf(person).flatMap(({ lines }) =>
      lines.filter(({ senderType }) => senderType === 'USER').map(({ content }) => content),
    ),

  balance(person) {
    const paid =
      purseOf(person)
        ?.ledger('energy')
        .filter(({ reason }) => reason === '故事推进').length ?? 0
    const asked = person.count('turns')
    return paid > asked ? [`paid for ${paid} turns, asked for ${asked}`] : []
  },
} satisfies StormPart
