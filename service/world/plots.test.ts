/*
 * Puts the plots of STORIES and CARD_PLOTS through the same checks: `castOf` supplies the roles of
 * the cards, and `samplePlot` the parsed plot that is compared with them.
 */
import { expect, test } from 'vitest'
import { samplePlot } from './plots'
import { CARD_PLOTS, castOf } from './sampleCards'
import { STORIES } from './sampleStories'

const cards = Object.entries(CARD_PLOTS).map(([title, plot]) => ({
  title,
  plot,
  roles: castOf({ name: title, kind: 'GROUP' }).map(({ name }) => name),
}))

test.each([...STORIES, ...cards])('$title has complete scenes, chapters and two endings', ({ plot, roles }) => {
  const { playerRole, relations, chapters, scenes, endings } = samplePlot(plot)
  expect(playerRole).not.toBe('')
  // Roles may contain further names, but a relation or speaker that is missing there fails, for
  // example one that is spelled differently in the text file.
  expect(roles).toEqual(expect.arrayContaining([...Object.keys(relations), ...scenes.map(({ speaker }) => speaker)]))
  for (const [index, { goal }] of chapters.entries()) {
    expect(goal).not.toBe('')
    expect(scenes.filter(({ chapter }) => chapter === index + 1)).toHaveLength(2)
  }
  expect(scenes.length).toBeGreaterThan(3)
  for (const { says, choices } of scenes) {
    expect([says !== '', choices.length]).toEqual([true, 2])
    for (const { label, text, deed } of choices) expect([label, text, deed]).not.toContain('')
  }
  expect(endings.map(({ told }) => told !== '')).toEqual([true, true])
  expect(new Set(endings.map(({ kind }) => kind)).size).toBe(2)
})
