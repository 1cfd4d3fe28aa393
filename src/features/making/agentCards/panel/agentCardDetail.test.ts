import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { fetchAgentCard } from '../api'
import { describeEndings, describeProgress, describeRounds, readAgentCardDetail } from './agentCardDetail'

const app = runTestService()

test('the description of a game names its rules and endings, but only counts the hidden ones', async () => {
  const agent = [...app.service.state.agents.values()].find(({ name }) => name === '末班地铁')
  const { game } = await fetchAgentCard(agent?.id ?? '')
  if (!game) throw new Error('no game')
  expect(describeRounds(game)).toBe('共 12 站 · 随机事件适中')
  expect(describeEndings(game)).toBe('结局：天亮之前（好结局）、终点站（普通结局），还有 1 个隐藏结局')
  await expect(fetchAgentCard('a/b')).rejects.toThrow('卡片不存在')
})

test.each([
  [{ progress: { ended: false } }, '你有一局正在进行，可以接着聊'],
  [{ progress: { round: 3 }, game: { round_unit: '天' } }, '你上次玩到第 3 天，可以接着玩'],
  [{ progress: { ended: true, round: 3 } }, '上一局已经结束：已结算，可以再来一局'],
  [{ progress: { ended: true, ending_title: ' 转正 ' } }, '上一局已经结束：转正，可以再来一局'],
])('describes the progress of a game from %j', (card, text) => {
  expect(describeProgress(readAgentCardDetail({ has_save: 1, ...card }))).toBe(text)
})

test('missing and unknown fields of a card get defaults', () => {
  const { game, cardType } = readAgentCardDetail({
    card_type: ' new ',
    game: { unlimited_rounds: false, event_rate: 'LOW' },
  })
  expect([cardType, game && describeRounds(game), game && describeEndings({ ...game, hiddenEndingCount: 2 })]).toEqual([
    'GROUP',
    '不限回合数 · 随机事件偶尔',
    '结局：，还有 2 个隐藏结局',
  ])
  expect(readAgentCardDetail({ game: {} }).game).toBeUndefined()
})
