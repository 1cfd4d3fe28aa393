/*
 * Checks how raw answers become an activity board, and how its holder behaves when periods change
 * quickly. The first test feeds single objects to the reader, while the second keeps every load
 * pending and answers them out of order.
 */
import { expect, test } from 'vitest'
import { waitUntil } from '@/core/fastClock'
import { createActivityBoard, readActivityBoard } from './activityBoard'

test.each([
  [{}, { agentName: '智能体', ownRank: undefined, isOwnRankPublic: true, entries: [] }],
  [
    { current_user_rank: 0, current_user_rank_public: '0' },
    { ownRank: undefined, isOwnRankPublic: false },
  ],
  [
    { current_user_rank: '3', current_user_rank_public: 'yes' },
    { ownRank: 3, isOwnRankPublic: true },
  ],
  [
    { items: [{ user_id: 5, activity_value: 1000.7 }] },
    { entries: [{ userId: '5', name: '神秘旅客', activity: 1000 }] },
  ],
  // a deleted account has no picture, title or page
  [
    { items: [{ user_id: 5, user_name: ' 已注销用户 ', avatar_url: 'a', title_code: 'daily_champion' }] },
    { entries: [{ userId: '', avatarUrl: '', title: undefined }] },
  ],
])('reads an activity board from %j', (object, board) => {
  // `toMatchObject` compares just the fields named in a row, so each row lists what it is about.
  // For example, an activity of 1000.7 must come out as 1000.
  expect(readActivityBoard(object)).toMatchObject(board)
})

test('only the chosen period is shown, even if the answers for other periods arrive later', async () => {
  const answers: ((name: string) => void)[] = []
  const asked: string[] = []
  const holder = createActivityBoard((period) => {
    asked.push(period)
    return new Promise((done) => answers.push((name) => done(readActivityBoard({ model_name: name }))))
  })
  void holder.refresh()
  void holder.refresh()
  holder.choosePeriod('all')
  holder.choosePeriod('month')
  expect(asked).toEqual(['month', 'all', 'month'])
  // Answers the third load, the second one for 'month', before the two older ones, which must then
  // leave the board alone.
  answers[2]?.('latest')
  await waitUntil(holder.board.state, ({ loading }) => !loading)
  answers[0]?.('first')
  answers[1]?.('all')
  await Promise.resolve()
  expect(holder.board.state.get().value?.agentName).toBe('latest')
})
