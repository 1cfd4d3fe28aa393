import type { Locator } from 'playwright'
import type { Person } from './person'

/** The forms of one kind that wait on the device: their names and what was written there. */
export async function readKept({ page, userId, readDevice }: Person, kind: string): Promise<[string, string][]> {
  const kept = (await readDevice(page)).flatMap(([key, text]): [string, string][] => {
    const name = key.split(`kept_work_v1:${userId}:${kind}:`)[1]
    return name ? [[name, text]] : []
  })
  // further tabs with the same form keep theirs behind a number
  return kept.map(([name, text]) => [name.replace(/~\d+$/, ''), text])
}

/** Words that are kept stand in their field a moment later: they go out as they are, until the device forgets them. */
export async function sendKept(person: Person, isKept: () => Promise<boolean>, field: Locator, send: Locator) {
  for (let tries = 0; tries < 40 && (await isKept()); tries++) {
    if ((await field.inputValue()) !== '') await send.click()
    await person.page.waitForTimeout(1000)
  }
}
