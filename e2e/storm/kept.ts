import type { Locator } from 'playwright'
import type { Person } from './person'

/** The unsaved forms of one kind on the device: their names and contents. */
export async function readKept({ page, userId, readDevice }: Person, kind: string): Promise<[string, string][]> {
  const kept = (await readDevice(page)).flatMap(([key, text]): [string, string][] => {
    const name = key.split(`kept_work_v1:${userId}:${kind}:`)[1]
    return name ? [[name, text]] : []
  })
  // removes the number that further tabs add to the name
  return kept.map(([name, text]) => [name.replace(/~\d+$/, ''), text])
}

/** Sends text that the device has kept, until it is no longer kept. The text appears in its field with a delay. */
export async function sendKept(person: Person, isKept: () => Promise<boolean>, field: Locator, send: Locator) {
  for (let tries = 0; tries < 40 && (await isKept()); tries++) {
    if ((await field.inputValue()) !== '') await send.click()
    await person.page.waitForTimeout(1000)
  }
}
