/*
 * Mixes random play of gomoku with the moves of other games, whose own modules supply their moves,
 * counts and balance checks. For gomoku, beAtBoard brings the person to a board where it is their
 * turn, and the moves then play, ask for tools or leave. Paid tools are counted when they are
 * asked for, and balance compares these counts with the bills in the purse.
 */
import { balanceDuels, countDuels, duelMoves } from './davinciDuel'
import { playStone } from './gomokuBoard'
import { balanceCards, cardMoves, countCards } from './landlord'
import { balanceCases, caseMoves, countCases } from './mindCase'
import type { Person, StormPart } from './storm/person'
import { tapIfThere } from './storm/taps'
import { balanceSoups, countSoups, soupMoves } from './turtleSoup'

const AGENTS = ['10001', '10002', '10003']
/** What costs something, with its bill. */
const BILLS = { undo: '五子棋悔棋', hint: '五子棋提示', line: '五子棋文字回复' }

async function openLobby({ page }: Person) {
  if (new URL(page.url()).pathname !== '/simGomokuLobby') await page.goto('/simGomokuLobby')
}

/** Continues the current match, or starts one, and waits for the turn: before that, taps on the board do nothing. */
async function beAtBoard(person: Person) {
  const { page, chance } = person
  // an agent that has declined does so again until the next day
  const isDeclined = await page.getByText('邀请未接受').isVisible()
  // A declined invitation can be shown at the address of a match, so the address alone doesn't
  // prove that there is a board.
  if (isDeclined || new URL(page.url()).pathname !== '/simGomokuMatch') {
    await openLobby(person)
    await page.getByTestId(`play-${chance.pick(AGENTS)}`).click({ clickCount: 2, timeout: 8000 })
  }
  // while the last stone is being sent, the page still says that it is the user's turn
  await page.locator('[data-testid=gomoku-move-confirm][aria-busy=true]').waitFor({ state: 'hidden', timeout: 8000 })
  const again = page.getByTestId('gomoku-again')
  const turn = page.getByText('轮到你落子')
  // Either text may appear, and both may match at once. Taking the first avoids the error that
  // Playwright raises for several matches.
  await turn.or(again).first().waitFor({ timeout: 8000 })
  // The button for another match only shows when the last one has ended. If it isn't there, it is
  // the user's turn and nothing more is needed.
  if (!(await again.isVisible())) return
  await again.click({ clickCount: 2, timeout: 5000 })
  await turn.waitFor({ timeout: 8000 })
}

/**
 * Uses a tool with a double tap, which must only count once. The first use in a match is free and needs no
 * confirmation.
 */
async function askFor({ page, count }: Person, tool: 'undo' | 'hint') {
  // Counted before the tap, so a tap that fails afterwards can make the count too high but never
  // too low. balance only objects to more payments than requests.
  count(tool, 1)
  await page.getByTestId(`gomoku-${tool}`).click({ timeout: 8000 })
  // The free use shows no confirmation, so a failure to tap it is ignored.
  await tapIfThere(page.getByTestId('game-confirm'), { clickCount: 2 }).catch(() => {})
}

const move = async (person: Person) => {
  await beAtBoard(person)
  // Rounding gives whole numbers from 0 to 14, such as 14 for 13.6. The point may already be
  // taken.
  const line = () => Math.round(person.chance.between(0, 14))
  await playStone(person.page, line(), line(), 2)
}

export default {
  prepare({ service, userId }) {
    for (const agentId of AGENTS) service.state.phone.befriend(userId, agentId)
    service.state.people.get(userId)?.purse.book('energy', 20_000, '开户')
  },

  moves: {
    ...duelMoves,
    ...caseMoves,
    ...soupMoves,
    ...cardMoves,
    move,
    async 'move and leave'(person) {
      await move(person)
      await person.page.goBack()
    },
    async 'invite somebody and leave'(person) {
      await openLobby(person)
      await person.page.getByTestId(`play-${person.chance.pick(AGENTS)}`).click({ timeout: 8000 })
      await person.page.goto('/home')
    },
    async 'take back'(person) {
      await move(person)
      await askFor(person, 'undo')
    },
    async 'take back twice'(person) {
      await move(person)
      await askFor(person, 'undo')
      await move(person)
      // If the match is still the same, this use is no longer free and reaches the confirmation.
      await askFor(person, 'undo')
    },
    async 'ask for hints'(person) {
      await beAtBoard(person)
      await askFor(person, 'hint')
      await askFor(person, 'hint')
    },
    async 'say something'(person) {
      await beAtBoard(person)
      await person.page.getByTestId('gomoku-line').fill(person.newWords())
      person.count('line', 1)
      await person.page.getByTestId('gomoku-send').click({ clickCount: 2, timeout: 5000 })
    },
    async 'give up'(person) {
      await beAtBoard(person)
      await person.page.getByTestId('gomoku-resign').click({ timeout: 5000 })
      await person.page.getByTestId('game-confirm').click({ timeout: 5000 })
    },
  },

  /** Looks for agents with two open matches. */
  async settle(person) {
    await person.page.goto('/simGomokuLobby')
    // Counting doesn't wait, so the lobby must be drawn first; an empty page would show no open
    // matches at all.
    await person.page.getByTestId(`play-${AGENTS[0]}`).waitFor()
    for (const agentId of AGENTS)
      if ((await person.page.getByTestId(`open-${agentId}`).count()) > 1)
        person.tell(`two matches are open with ${agentId}`)
    // These share the person's single page, so they run one after another.
    await countDuels(person)
    await countCases(person)
    await countSoups(person)
    await countCards(person)
  },

  balance(person) {
    const ledger = person.service.state.people.get(person.userId)?.purse.ledger() ?? []
    const faults = [balanceDuels, balanceCases, balanceSoups, balanceCards].flatMap((balance) => balance(person))
    // The key is the name of the counter and the value is the reason in the ledger. Three undos
    // with two bills are fine, since one may have been free; four bills would be a fault.
    for (const [tool, bill] of Object.entries(BILLS)) {
      const paid = ledger.filter(({ reason }) => reason === bill).length
      if (paid > person.count(tool)) faults.push(`paid ${paid} times for a ${tool}, asked ${person.count(tool)} times`)
    }
    return faults
  },
} satisfies StormPart
