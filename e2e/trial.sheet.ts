import { readFileSync } from 'node:fs'
import type { Page } from 'playwright'
export async function makeSheet(page: Page, names: string[], out: string) {
  const dir = '/tmp/forms/shots'
  const tab = await page.context().browser()!.newPage({ viewport: { width: 300 * names.length, height: 650 } })
  const pictures = names.map((name) => `<img style="width:300px" src="data:image/png;base64,${readFileSync(`${dir}/${name}.png`).toString('base64')}">`)
  await tab.setContent(`<body style="margin:0;display:flex;background:#fff">${pictures.join('')}`)
  await tab.waitForTimeout(200)
  await tab.screenshot({ path: `${dir}/sheet-${out}.png` })
  await tab.close()
}
