import { expect } from 'vitest'
import { openApp, test } from './kit'

test('the user finishes an agent from a draft, creates it and deletes it', async ({ page, service }) => {
  service.state.phone.keepDraft('20001', {
    draftType: 'AGENT_CREATE',
    targetId: 'CURRENT',
    content: JSON.stringify({ name: '林小夏', setting: '温柔的守夜人', backgroundUrl: '/media/agents/10001.svg' }),
    displayName: '林小夏',
    avatarUrl: null,
    clientRevision: 1,
    updatedAt: 0,
  })
  await openApp({ page, service }, { location: '/simCreateQQ' })
  await page.getByTestId('friend-form-phone').fill('139 1234 5678')
  await page.getByTestId('friend-form-introduction').fill('陪你到天亮')
  await page.getByTestId('friend-form-avatar').click()
  const chooser = page.waitForEvent('filechooser')
  await page.getByText('从相册选择').click()
  await (await chooser).setFiles('public/icon-180.png')
  await page.getByRole('button', { name: '完成' }).click()
  await page.getByTestId('friend-form-voice').click()
  await page.getByLabel('选择 温柔学姐').click()
  await page.getByLabel('完成').click()
  await page.getByText('单音色 · 1.0x · 音调 0').waitFor()
  await page.getByTestId('friend-form-save').click()
  await page.getByText('先关闭').click()
  await page.getByTestId('friend-profile').waitFor()

  const findMade = () => [...service.state.agents.values()].find(({ name }) => name === '林小夏')
  expect(findMade()).toMatchObject({ phoneNumber: '13912345678', avatarUrl: expect.stringContaining('uploads') })
  await page.goto('/simManageAgent')
  await page.getByLabel('删除智能体').first().click()
  // the button ignores taps at first
  await page.waitForTimeout(650)
  await page.getByTestId('export-first-confirm').click()
  await page.getByText('已删除 林小夏').waitFor()
  expect(findMade()).toBeUndefined()
})

test('the user adopts a kitten, feeds it and renames it', async ({ page, service }) => {
  await openApp({ page, service }, { location: '/dezIVPet?model_id=10001' })
  await page.getByTestId('pet-adopt').click()
  await page.getByTestId('pet-care-FEED').click()
  await page.getByText('成长 +8').waitFor()
  await page.getByTestId('pet-rename').click()
  await page.getByTestId('change-text').fill('汤圆')
  await page.getByTestId('change-text-save').click()
  await page.getByRole('heading', { name: '汤圆' }).waitFor()
})
