/*
 * Turns the notes of a report into two columns of memos with paper colors.
 */
import { readMapList } from '@/core/fields'
import { type JsonObject, readText } from '@/core/json'

export interface Memo {
  readonly title: string
  readonly body: string
  readonly items: readonly { readonly text: string; readonly isDone: boolean }[]
  readonly isPinned: boolean
  readonly time: string
  /** The number of the paper's color, from 0 to 3. */
  readonly paper: number
}

const readMemo = (fields: JsonObject): Omit<Memo, 'paper'> => ({
  title: readText(fields.title),
  body: readText(fields.body),
  items: readMapList(fields.items).map(({ text, done }) => ({ text: readText(text), isDone: done === true })),
  isPinned: fields.pinned === true,
  time: readText(fields.time),
})

/** Pinned notes come first. The notes alternate between both columns. */
export function layOutMemos(payload: JsonObject): readonly [left: readonly Memo[], right: readonly Memo[]] {
  // The sort is stable, so notes keep their order among the pinned and among the others. Colors
  // are numbered after sorting: five notes with 3 and 5 pinned become 3, 5, 1, 2, 4 with papers 0,
  // 1, 2, 3, 0.
  const memos = readMapList(payload.notes)
    .map(readMemo)
    .sort((one, other) => Number(other.isPinned) - Number(one.isPinned))
    .map((memo, index): Memo => ({ ...memo, paper: index % 4 }))
  // Even positions go left, so the left column has papers 0 and 2, and the right one 1 and 3.
  return [memos.filter((_, index) => index % 2 === 0), memos.filter((_, index) => index % 2 === 1)]
}
