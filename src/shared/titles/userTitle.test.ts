import { expect, test } from 'vitest'
import { parseUserTitle, readTitleFromRecord, readUserTitle } from './userTitle'

test('a known title code sets the name, rank and picture', () => {
  expect(readUserTitle({ code: ' daily_champion ', name: '冠军', rank: 7 })).toMatchObject({
    name: '日榜第一',
    rank: 1,
  })
  expect(readTitleFromRecord({ id: 5, title_code: 'veteran_player' })).toMatchObject({
    name: '老玩家',
    rank: 0,
    image: 'assets/images/titles/veteran-player.png',
  })
})

test('a title with an unknown code keeps its own fields, and may lack a name only in a record', () => {
  const sent = { title_code: 'night_owl', title_name: '', rank_no: '第二', title_rank: '2' }
  expect(readTitleFromRecord(sent)).toMatchObject({
    code: 'night_owl',
    rank: 2,
    image: 'assets/images/titles/daily-third-place-gpt-image-2.png',
  })
  expect(readUserTitle(sent)).toBeUndefined()
  expect(readUserTitle('daily_champion')).toBeUndefined()
  expect(readTitleFromRecord({ title_code: 'null', code: 'daily_champion' })).toBeUndefined()
})

test('an invalid date of a title is replaced by its next date field', () => {
  const title = parseUserTitle({ valid_until: '很快', title_valid_until: '2026-03-05 08:05:00' })
  expect(title.validUntil).toEqual(new Date(2026, 2, 5, 8, 5))
})
