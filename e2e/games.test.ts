/*
 * Plays a short round of each game, leaves it and enters it again, to see that it continues where
 * it was. The helpers of the games do the steps that belong to one game, while the tests read the
 * purse in the service. Energy is read before the start and compared at the end, after the return,
 * so a second charge for continuing would be noticed.
 */
import { expect } from 'vitest'
import { guessOnce, startDuel } from './davinciDuel'
import { playStone } from './gomokuBoard'
import { openApp, test } from './kit'
import { startCards, tapLastCard } from './landlord'
import { startCase } from './mindCase'
import { askOnce, startSoup } from './turtleSoup'

test('a gomoku game continues after the user leaves it, and a second undo costs nothing until it is confirmed', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/simGomokuCenter' })
  await page.getByLabel('进入五子棋').click()
  await page.getByTestId('play-10001').click()
  await page.getByTestId('gomoku-line').waitFor()
  await playStone(page, 7, 7)
  // Two stones mean that the agent has answered as well. An undo before that would meet an
  // unfinished turn.
  await page.getByText('2 手', { exact: true }).waitFor()
  await page.getByTestId('gomoku-undo').click()
  // One undo takes back both stones, the user's and the agent's, so the count falls from 2 to 0.
  await page.getByText('0 手', { exact: true }).waitFor()
  await playStone(page, 7, 7)
  await page.getByText('2 手', { exact: true }).waitFor()
  // Read after the free undo, so the comparison at the end covers only the second one, which is
  // called off.
  const energy = service.state.people.get('20001')?.purse.energy
  // the second use costs something and must be confirmed
  await page.getByTestId('gomoku-undo').click()
  await page.getByText('再想想').click()
  await page.goBack()
  // The match still has two stones, so the undo that was called off changed nothing.
  await page.getByText('第 2 手 · 继续对局').click()
  await page.getByText('轮到你落子').waitFor()
  expect(service.state.people.get('20001')?.purse.energy).toBe(energy)
})

test('a number duel is paid for once and continues after the user leaves it', async ({ page, service }) => {
  // A function, because the energy is needed before and after the game. Without a purse it gives
  // 0.
  const readEnergy = () => service.state.people.get('20001')?.purse.energy ?? 0
  await openApp({ page, service }, { location: '/simDavinci' })
  const before = readEnergy()
  await page.getByTestId('davinci-start').click()
  // a friend slides to where the button was, so a quick tap would count as a double tap
  await page.waitForTimeout(1000)
  await startDuel(page, '10001')
  await page.getByTestId('davinci-ready').click()
  await guessOnce(page, 7)
  await page.getByText('你猜这张牌是 7').waitFor()
  await page.goBack()
  await page.getByText('继续当前密局').click()
  await page.getByTestId('davinci-turn').waitFor()
  // The price is 60, so a second charge on the return would make this 120.
  expect(before - readEnergy()).toBe(60)
})

test("an undercover game is paid for once, and continues with the user's statement after they leave it", async ({
  page,
  service,
}) => {
  const readEnergy = () => service.state.people.get('20001')?.purse.energy ?? 0
  await openApp({ page, service }, { location: '/simUndercover' })
  const before = readEnergy()
  await page.getByTestId('case-start').click()
  await startCase(page)
  await page.getByTestId('case-seal').click()
  await page.getByTestId('case-statement').fill('我记得那天没有下雨')
  await page.getByTestId('case-say').click()
  await page.getByTestId('case-turn').waitFor()
  await page.goBack()
  // Going back isn't enough here: this must be tapped before the open game can be entered again.
  await page.getByTestId('case-keep').click()
  await page.getByTestId('case-active').click()
  // The game has moved on to the questions and still shows the statement, so both its stage and
  // its words were kept.
  await page.getByText('发起第 1/2 次质询').waitFor()
  await page.getByText('我记得那天没有下雨').waitFor()
  expect(before - readEnergy()).toBe(100)
})

test('a riddle is paid for once, keeps its answers after the user leaves it, and can be given up', async ({
  page,
  service,
}) => {
  const readEnergy = () => service.state.people.get('20001')?.purse.energy ?? 0
  await openApp({ page, service }, { location: '/simTurtleSoup' })
  const before = readEnergy()
  await page.getByTestId('soup-start').click()
  await startSoup(page, '10001')
  await askOnce(page, '他在等人吗？')
  await page.goBack()
  await page.getByTestId('soup-active').click()
  // The answer must be there without asking again.
  await page.getByText('是，他在等一个人。').waitFor()
  await page.getByLabel('对局操作').click()
  await page.getByTestId('soup-end').click()
  await page.getByTestId('soup-leave').click()
  // The one question asked before leaving is still counted after the riddle is given up.
  await page.getByText('1 次提问').waitFor()
  // Checked after giving up, so it also shows that this neither costs more nor returns anything.
  expect(before - readEnergy()).toBe(100)
})

test('a card game is paid for once, and continues with the same cards after the user leaves it', async ({
  page,
  service,
}) => {
  const readEnergy = () => service.state.people.get('20001')?.purse.energy ?? 0
  await openApp({ page, service }, { location: '/simDoudizhuLobby' })
  const before = readEnergy()
  await startCards(page, ['10001', '10002'])
  await page.getByTestId('ddz-bid').click()
  await page.getByText('选择要出的牌').waitFor()
  await tapLastCard(page)
  // The number on the button is that of the chosen cards, so this also checks that the tap chose
  // exactly one.
  await page.getByText('出牌 (1)').click()
  await page.getByText('你 出').waitFor()
  await page.goBack()
  await page.getByTestId('ddz-continue').click()
  // The hand is counted only once, without waiting, so the table must be shown first.
  await page.getByTestId('ddz-play').waitFor()
  // The landlord starts with 20 cards, 17 dealt and 3 extra, and has played one, so 19 remain.
  // Comparing both values together shows them both if either is wrong.
  expect([before - readEnergy(), await page.getByTestId('ddz-hand').getByRole('button').count()]).toEqual([50, 19])
})
