import { expect } from 'vitest'
import { openApp, test } from './kit'

test('pictures from the library and the AI generator reach the agent form, even after a reload', async ({
  page,
  service,
}) => {
  const background = page.getByTestId('agent-background')
  const choose = async (source: string) => {
    await page.getByRole('button', { name: '选择背景图片' }).tap()
    await page.getByTestId(`background-${source}`).tap()
  }
  const isTaken = async (picture: string) => {
    await expect.poll(() => background.innerHTML()).toContain(picture)
    expect(await page.getByTestId('agent-name').inputValue()).toBe('夜航员')
    expect(new URL(page.url()).pathname).toBe('/createAgent')
  }
  await openApp({ page, service }, { location: '/creatorCenter' })
  await page.getByText('草稿箱').tap()
  await page.getByText('新建').tap()
  await page.getByTestId('agent-name').fill('夜航员')
  // time for storing it on the device
  await page.waitForTimeout(1000)

  await choose('library')
  await page.getByRole('heading', { name: '选择素材' }).waitFor()
  await page.reload()
  await page
    .getByTestId(/^material-\d+$/)
    .first()
    .tap()
  await page.getByRole('button', { name: '使用这个素材' }).tap()
  await isTaken('/media/')

  await choose('ai')
  await page.getByTestId('generate_image_button').waitFor()
  // the paid button slides to where the last one was, so a quick tap would count as a double tap
  await page.waitForTimeout(1000)
  await page.getByTestId('generate_image_button').tap()
  await page.getByTestId('cancel_image_task_button').waitFor()
  await page.reload()
  await page.getByRole('button', { name: '生成记录', exact: true }).tap()
  await page.getByRole('heading', { name: '生成记录' }).waitFor()
  await page.reload()
  await page.getByRole('button', { name: /^猫系男友/ }).tap()
  await page.getByRole('button', { name: '使用此图片' }).tap()
  await isTaken('/media/drawings/')
  await page.goBack()
  await page.getByText('不保存', { exact: true }).tap()
  await page.waitForURL('**/draftPage')
})

test('deleting a group after a reload closes its pages and returns to the conversation list', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/dezIV' })
  await page.getByLabel('更多操作').tap()
  await page.getByRole('menuitem', { name: '创建群聊' }).tap()
  await page.getByTestId('create-group-agent').first().tap()
  await page.getByTestId('create-group-agent').nth(1).tap()
  await page.getByTestId('create-group-button').tap()
  await page.getByTestId('group-input').waitFor()
  await page.reload()
  await page.getByLabel('群设置').tap()
  await page.getByTestId('sim-qq-delete-group').tap()
  // the button ignores taps at first, in case of a slow double tap
  await page.waitForTimeout(650)
  await page.getByTestId('group-confirm').tap()
  await page.getByTestId('sim-qq-message-search').waitFor()
  // waits, in case the app goes back one page too many
  await page.waitForTimeout(700)
  expect(new URL(page.url()).pathname).toBe('/dezIV')
})
