/*
 * Walks through the desktop as one user: drags an icon, buys a theme and saves a photo as
 * wallpaper, then loads the page again to see what was kept. The steps build on each other, since
 * the icon moved to index 5 is looked for again at the end. icons and middleOf turn an index into
 * mouse coordinates for the drag.
 */
import type { Page } from 'playwright'
import { expect } from 'vitest'
import { openApp, test } from './kit'

const icons = (page: Page) => page.locator('[data-location="/simPhone"] li')
const middleOf = async (page: Page, index: number) => {
  const box = await icons(page).nth(index).boundingBox()
  // An icon that isn't visible has no box; the error then names the index.
  if (!box) throw new Error(`no icon ${index}`)
  return [box.x + box.width / 2, box.y + box.height / 2] as const
}

test('a moved icon keeps its place, a bought theme is applied, and a photo is saved as wallpaper', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/simPhone' })
  await icons(page).first().getByText('澜汀微聊').waitFor()
  await page.mouse.move(...(await middleOf(page, 0)))
  await page.mouse.down()
  // The hint shows that the long press has been noticed. Moving earlier might not drag the icon.
  await page.getByText('拖动图标调整位置').waitFor()
  await page.mouse.move(...(await middleOf(page, 5)), { steps: 4 })
  // The icon is only released once its dragged copy is drawn, so the drop happens during a drag.
  await page.locator('[data-copy] img').waitFor()
  await page.mouse.up()
  await icons(page).nth(5).getByText('澜汀微聊').waitFor()
  // while icons are being arranged, taps don't open apps
  await icons(page).nth(5).tap()
  await page.getByText('完成').tap()

  await page.getByText('主题', { exact: true }).tap()
  await page.getByTestId('theme-4').tap()
  await page.getByTestId('theme-buy').tap()
  await page.getByText('主题已永久解锁并应用').waitFor()
  expect(service.state.people.get('20001')?.purse.ledger('energy').at(0)?.change).toBe(-60)
  await page.getByLabel('返回').tap()
  await page.locator('[data-theme="strawberry_candy"] li').first().waitFor()

  await page.getByText('设置', { exact: true }).tap()
  // The wait starts together with the tap; started afterwards, it could miss the event.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.getByText('从相册选择').tap()])
  // A screenshot serves as a real JPEG, so the test needs no image file.
  const photo = await page.screenshot({ type: 'jpeg' })
  await chooser.setFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer: photo })
  await page.getByText('完成', { exact: true }).tap()
  await page.getByText('壁纸已保存，换回「原生晴空」后生效').waitFor()

  // A full load clears the page's memory, so the place and the wallpaper must come from what was
  // saved.
  await page.goto('/simPhone')
  await icons(page).nth(5).getByText('澜汀微聊').waitFor()
  await page.getByText('设置', { exact: true }).tap()
  await page.getByTestId('delete-custom-wallpaper-action').waitFor()
})
