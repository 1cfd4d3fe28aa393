import { expect } from 'vitest'
import { openApp, test } from './kit'

test('an agent for the messenger: half-written, made, and given up', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/simManageAgent' })
  await page.getByTestId('create-friend').click()
  await page.getByTestId('friend-form-name').fill('林小夏')
  await page.getByTestId('friend-form-phone').fill('139 1234 5678')
  await page.getByTestId('friend-form-setting').fill('温柔的守夜人')
  await page.getByTestId('friend-form-introduction').fill('陪你到天亮')
  for (const picture of ['avatar', 'background']) {
    await page.getByTestId(`friend-form-${picture}`).click()
    const chooser = page.waitForEvent('filechooser')
    await page.getByText('从相册选择').click()
    await (await chooser).setFiles('public/icon-180.png')
    await page.getByRole('button', { name: '完成' }).click()
    await page.getByRole('dialog').waitFor({ state: 'detached' })
  }
  await page.getByTestId('create-friend-draft').click()
  await page.getByText('草稿已保存到账号').waitFor()
  await page.reload()
  await expect.poll(() => page.getByTestId('friend-form-name').inputValue()).toBe('林小夏')
  await page.getByTestId('friend-form-voice').click()
  await page.getByLabel('选择 温柔学姐').click()
  await page.getByLabel('完成').click()
  await page.getByText('单音色 · 1.0x · 音调 0').waitFor()
  await page.getByTestId('friend-form-save').click()
  await page.getByText('正在做安全检查').waitFor()
  await page.getByText('先关闭').click()
  await page.getByTestId('friend-profile').waitFor()

  const isMade = () => [...service.state.agents.values()].some(({ name }) => name === '林小夏')
  expect(isMade()).toBe(true)
  await page.getByLabel('返回').last().click()
  await page.getByLabel('删除智能体').first().click()
  // what destroys takes no tap at once
  await page.waitForTimeout(650)
  await page.getByTestId('export-first-confirm').click()
  await page.getByText('已删除 林小夏').waitFor()
  expect(isMade()).toBe(false)
})

test('a kitten comes home and is looked after', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/dezIVPet?model_id=10001' })
  await page.getByTestId('pet-adopt').click()
  await page.getByTestId('pet-care-FEED').click()
  await page.getByText('成长 +8').waitFor()
  await page.getByTestId('pet-rename').click()
  await page.getByTestId('change-text').fill('汤圆')
  await page.getByTestId('change-text-save').click()
  await page.getByRole('heading', { name: '汤圆' }).waitFor()
})
