import type { Page } from 'playwright'
import { expect } from 'vitest'
import { openApp, test } from './kit'

async function choosePicture(page: Page, name: string) {
  const picture = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 90, height: 160 })
    canvas.getContext('2d')?.fillRect(0, 0, 90, 160)
    return canvas.toDataURL('image/png').split(',')[1] ?? ''
  })
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name }).click()
  await (await chooser).setFiles({ name: 'a.png', mimeType: 'image/png', buffer: Buffer.from(picture, 'base64') })
  await page.getByRole('button', { name: '完成' }).click()
  await page.getByRole('button', { name: '完成' }).waitFor({ state: 'detached' })
}

test('an author writes a story, keeps it as a draft, publishes it, and plays it', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/stories' })
  await page.getByTestId('story-drafts').click()
  const workbench = page.getByTestId('own-stories')
  await workbench.getByRole('button', { name: '创建故事' }).first().click()
  await page.getByTestId('story-title').fill('雨夜电台')
  await page.getByTestId('story-introduction').fill('午夜的电台只剩一位听众，而那个人正是你。')
  await page.getByTestId('story-save-draft').click()
  await page.getByText('草稿已保存').waitFor()

  await workbench.getByRole('button', { name: '编辑' }).click()
  await page.getByTestId('story-publish').click()
  await page.getByText('发布前请上传故事封面').waitFor()
  await choosePicture(page, '选择故事封面')
  await choosePicture(page, '选择故事背景')
  const setting = '电台在二十年前就已经停播，主持人并不知道。'
  await page.getByTestId('story-sceneSetting').fill(setting)

  // from the preview, the author comes to the same editor again, with the unsaved text
  await page.getByRole('button', { name: '预览' }).click()
  await page.getByTestId('story-detail-edit').waitFor()
  // the pencil slides to where the last button was, so a quick tap would count as a double tap
  await page.waitForTimeout(1000)
  await page.getByTestId('story-detail-edit').click()
  await expect.poll(() => page.getByRole('textbox', { name: '场景设定' }).inputValue()).toBe(setting)
  await page.goBack()
  await page.getByTestId('story-detail-edit').waitFor()
  await page.goBack()
  await page.getByTestId('story-detail').waitFor({ state: 'detached' })

  await page.getByTestId('story-add-character').click()
  await page.getByTestId('story-add-agent-character').click()
  await page.getByTestId('story-agent-picker').getByRole('button', { name: /我的/ }).first().click()
  await page.getByTestId('story-agent-picker-add').click()
  await page.getByTestId('story-add-opening').click()
  await page.getByTestId('story-speakers').getByRole('button').nth(1).click()
  await page.getByTestId('story-opening-0').getByRole('textbox').fill('喂，有人在听吗？')
  await page.getByTestId('story-publish').click()
  await page.getByText('故事已提交审核').waitFor()

  await workbench.getByRole('tab', { name: '审核中' }).click()
  await workbench.getByRole('button', { name: '雨夜电台', exact: true }).click()
  await page.getByTestId('story-enter').click()
  await page.getByTestId('story-messages').click({ position: { x: 60, y: 60 } })
  await page.getByTestId('story-messages').getByText('喂，有人在听吗？').waitFor()
  const story = [...service.state.stories.values()].filter(({ title }) => title === '雨夜电台')
  expect(story.map(({ coverUrl }) => coverUrl.includes('/media/uploads/'))).toEqual([true])
})
