import type { Person } from './person'

/** The forms of one kind that wait on the device: their names and what was written there. */
export async function readKept({ page, userId }: Person, kind: string): Promise<[string, string][]> {
  const kept = await page.evaluate<[string, string][]>(
    `Object.entries(localStorage).flatMap(([key, text]) => {
      const name = key.split('kept_work_v1:${userId}:${kind}:')[1]
      return name ? [[name, text]] : []
    })`,
  )
  // further tabs with the same form keep theirs behind a number
  return kept.map(([name, text]) => [name.replace(/~\d+$/, ''), text])
}
