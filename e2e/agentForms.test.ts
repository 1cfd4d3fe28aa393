/*
 * Follows one agent from an unfinished form to the open chat. The form is first left as a draft,
 * then reopened from the list of drafts, completed with a world book and a cropped picture, and
 * submitted. The stored agent is compared with what was entered before the test waits for the
 * review to pass.
 */
import { expect } from 'vitest'
import { openApp, test } from './kit'

test('the user saves an agent as a draft, finishes it later, and chats with it after the review', async ({
  page,
  service,
}) => {
  const back = page.getByRole('button', { name: '返回' }).last()
  await openApp({ page, service }, { location: '/creatorCenter' })
  await page.getByText('草稿箱').click()
  await page.getByText('新建').click()
  await page.getByTestId('agent-name').fill('夜航员')
  await page.getByTestId('agent-introduction').fill('只在深夜值班的灯塔看守。')
  // the back key closes the question that it has opened
  await page.goBack()
  await page.getByText('保存为草稿？').waitFor()
  await page.goBack()
  await page.getByText('保存为草稿？').waitFor({ state: 'detached' })
  await back.click()
  await page.getByText('保存草稿', { exact: true }).click()

  await page.getByText('还差形象').waitFor()
  await page.getByRole('button', { name: '继续编辑', exact: true }).click()
  // The form fills itself in after it has opened. Waiting for the name keeps the next entries from
  // being overwritten by the stored draft.
  await expect.poll(() => page.getByTestId('agent-name').inputValue()).toBe('夜航员')
  await page.getByTestId('agent-setting').fill('你是灯塔看守。')
  await page.getByTestId('agent-motto').fill('晚上好')
  await page.getByText('女', { exact: true }).click()
  await page.getByTestId('category-3').click()
  // a tap outside adds the word, which moves everything below: the tap must still hit its button
  await page.getByText('添加世界书条目').tap()
  await page.getByPlaceholder('+ 关键词').fill('灯')
  // The count reaches 2/30 only if this tap, made while the keyword field is still open, adds a
  // second entry.
  await page.getByText('添加世界书条目').tap()
  await page.getByText('2/30').waitFor()

  // The wait begins before the clicks that open the chooser, because an event that has already
  // passed would be missed. It is awaited only when the picture is ready.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '选择背景图片' }).click()
  await page.getByTestId('background-gallery').click()
  const picture = await page.screenshot({ type: 'jpeg' })
  await (await chooser).setFiles({ name: 'tall.jpg', mimeType: 'image/jpeg', buffer: picture })
  await page.getByText('裁剪智能体形象').waitFor()
  await page.getByRole('button', { name: '完成' }).click()
  await page.getByRole('button', { name: '去掉背景' }).waitFor()
  await page.getByTestId('create-agent-submit').click()

  await page.getByText('创建成功！').waitFor()
  const agent = [...service.state.agents.values()].find(({ name }) => name === '夜航员')
  expect(agent).toMatchObject({ gender: '女', category: '校园', safetyState: expect.any(Number) })
  // An address among the uploads shows that the cropped picture was sent to the service.
  expect(agent?.pictureUrl).toMatch(/uploads/)
  // after some seconds the review has passed, and the chat can be opened
  await page.getByTestId('content-review-chat').click()
  await page.getByPlaceholder('和夜航员说点什么').waitFor()
})
