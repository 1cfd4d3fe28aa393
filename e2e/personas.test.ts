import { expect } from 'vitest'
import { openApp, test } from './kit'

test('from a chat, the user switches the persona, creates a new one, and sets one for this agent only', async ({
  page,
  service,
}) => {
  const personas = () => service.state.people.get('20001')?.personas ?? []
  await openApp({ page, service }, { location: '/home' })
  await page.getByText('消息', { exact: true }).click()
  await page.getByTestId('chat_10001').click()
  await page.getByLabel('聊天设置').click()
  await page.getByText('选择全局人设').click()
  await page.getByText('当前使用：现实中的我').waitFor()
  await page.getByText('江湖客').click()
  await page.getByText('当前使用：江湖客').waitFor()

  await page.getByText('管理人设').click()
  await page.getByText('正在使用 · 江湖客').waitFor()
  await page.getByRole('button', { name: '新增人设' }).first().click()
  const editor = page.getByRole('dialog', { name: '新增人设' })
  await editor.getByRole('button', { name: '保存' }).click()
  await editor.getByText('请选择性别').waitFor()
  await editor.getByLabel('人设名称').fill('旅人')
  await editor.getByLabel('你的姓名').fill('小满')
  await editor.getByRole('button', { name: '女', exact: true }).click()
  await editor.getByLabel('背景与性格').fill('走了很远的路。')
  // closed by accident
  await page.goBack()
  await editor.waitFor({ state: 'detached' })
  await page.getByRole('button', { name: '新增人设' }).first().click()
  expect(await editor.getByLabel('背景与性格').inputValue()).toBe('走了很远的路。')
  await editor.getByRole('button', { name: '保存' }).click()
  await page.getByText('人设已新增').waitFor()
  expect(personas().at(-1)).toMatchObject({ title: '旅人', persona_sex: 'female', is_active: false })

  await page.goBack()
  const picker = page.getByRole('dialog', { name: '选择我的人设' })
  await picker.getByText('旅人').waitFor()
  await picker.getByRole('button', { name: '关闭' }).click()
  await page.getByText('当前智能体专属人设').click()
  await page.getByLabel('姓名').fill('阿遥')
  await page.getByRole('button', { name: '保存好友设定' }).click()
  await page.getByText('好友设定已保存').waitFor()
  await expect.poll(() => new URL(page.url()).pathname).toBe('/chat')
})
