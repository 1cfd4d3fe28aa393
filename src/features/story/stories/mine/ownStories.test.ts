/*
 * Checks the tab reader and the list's changes against the test service. The second test is one
 * sequence on story 50001: each step starts from the status that the previous one left, so the
 * steps can't be reordered.
 */
import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { snackSlot } from '@/ui/feedback/slots'
import { createOwnStories, readWorkbenchTab } from './ownStories'

const app = runTestService()

test('reads the tab from the URL, ignoring case, and shows all stories if the tab is unknown', () => {
  expect(['draft', 'REVIEW', 'rejected', ''].map(readWorkbenchTab)).toEqual(['DRAFT', 'REVIEW', 'ALL', 'ALL'])
})

test('a story can be taken down and published again, and is deleted only after confirmation', async () => {
  const answers = [false, true]
  // The first deletion is refused, the second confirmed.
  const list = createOwnStories(async () => answers.shift())
  await list.refresh()
  // Looks the story up afresh each time, because changes replace the object in the list.
  const read = () => list.state.get().items.find(({ storyId }) => storyId === '50001')
  const story = () => read() ?? expect.fail('the story is gone')
  const said = () => snackSlot.get()?.text
  const askedFor = () => app.service.seen.filter(({ path }) => /publish/.test(path)).length

  // two quick taps count as one
  await Promise.all([list.togglePublished(story()), list.togglePublished(story())])
  expect([story().status, said(), askedFor()]).toEqual(['DRAFT', '故事已下架', 1])
  await list.togglePublished(story())
  expect([story().status, said()]).toEqual(['PUBLISHED', '故事已发布'])
  // Only this copy is in review. No request is sent, so the count stays at 2: one takedown and one
  // publication.
  await list.togglePublished({ ...story(), status: 'PENDING_REVIEW' })
  expect([said(), askedFor()]).toEqual(['故事正在审核中，请等待审核结果', 2])

  await list.remove(story())
  expect(app.service.state.stories.has('50001')).toBe(true)
  await list.remove(story())
  expect([read(), said(), app.service.state.stories.has('50001')]).toEqual([undefined, '故事已删除', false])
})
