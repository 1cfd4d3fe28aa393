import { test, openApp } from './kit'
const shots = '/tmp/forms/shots'
test('look', async ({ page, service }) => {
  const shot = async (name: string) => { await page.waitForTimeout(500); await page.screenshot({ path: `${shots}/${name}.png` }) }
  await openApp({ page, service }, { location: '/createAgent' })
  await page.getByTestId('create-agent').waitFor()
  await shot('create1')
  const body = page.locator('[data-testid=create-agent] main > div').first()
  for (let i = 2; i <= 7; i++) { await body.evaluate((e, i) => { e.scrollTop = i * 640 - 640 }, i); await shot('create' + i) }
  await page.getByTestId('command-add').click()
  await page.getByText('添加世界书条目').click()
  await page.getByText('添加示例').click()
  await page.getByText('添加示例').waitFor({ state: 'detached' })
  await shot('lists')
  for (let i = 1; i <= 3; i++) { await body.evaluate((e) => { e.scrollTop += 600 }); await shot('lists' + i) }
  await page.getByText('背景音乐').click(); await page.getByTestId('music-page').waitFor(); await shot('music')
  await page.getByRole('button', { name: '试听 夜航' }).click(); await shot('music2')
  await page.getByRole('button', { name: '返回' }).last().click()
  await page.getByText('音色选择').click(); await page.getByTestId('voice-page').waitFor(); await shot('voice')
  await page.getByRole('button', { name: '选择 温柔学姐' }).click()
  await page.getByRole('button', { name: '选择 清澈少年' }).click(); await shot('voice2')
  await page.getByRole('button', { name: '完成' }).click()
  await page.getByText('添加标签').click(); await page.getByTestId('tag-page').waitFor(); await shot('tags')
  await page.getByRole('button', { name: '温柔' }).click(); await shot('tags2')
}, 120000)
