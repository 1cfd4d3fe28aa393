/*
 * Builds all the legal texts and checks their shape, not their wording: how many sections and key
 * points there are, that titles and headings are distinct, and that no section is nearly empty.
 */
import { expect, test } from 'vitest'
import { type LegalDocument, legalDocuments } from '@/shared/records/legalDocuments'
import { writeLegalText } from './legalTexts'

test('each legal document has its own title, and every section has a text', () => {
  const texts = (Object.keys(legalDocuments) as LegalDocument[]).map(writeLegalText)
  // Rows are matched by position, so they follow the key order of `legalDocuments`; adding a
  // section changes its row.
  expect(texts.map(({ sections, keyPoints }) => [sections.length, keyPoints.length])).toEqual([
    [14, 4],
    [12, 4],
    [8, 1],
    [8, 1],
    [7, 1],
  ])
  expect(new Set(texts.map(({ title }) => title)).size).toBe(5)
  for (const { sections } of texts) {
    expect(new Set(sections.map(({ heading }) => heading)).size).toBe(sections.length)
    for (const { body } of sections) expect(body.length).toBeGreaterThan(10)
  }
})
