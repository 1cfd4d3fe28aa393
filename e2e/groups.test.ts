import { expect } from 'vitest'
import { openApp, test } from './kit'

test('the user creates a group, gets answers, renames it, invites another agent and deletes it', async ({
  page,
  service,
}) => {
  await openApp({ page, service }, { location: '/dezIV' })
  await page.getByLabel('更多操作').tap()
  await page.getByRole('menuitem', { name: '创建群聊' }).tap()
  await page.getByTestId('create-group-search').fill('便利店')
  await page.getByTestId('create-group-agent').tap()
  await page.getByTestId('create-group-search').fill('')
  await page.getByTestId('create-group-agent').first().tap()
  await page.getByTestId('create-group-button').tap()

  const input = page.getByTestId('group-input')
  await input.fill('今晚谁在？')
  await page.getByTestId('group-send').tap()
  await page.getByText('沈砚、便利店小满正在输入').waitFor()
  // both agents answer
  const group = service.state.phone.groupsOf('20001').at(-1)
  await expect.poll(() => group?.messages.length).toBe(3)
  for (const { text } of group?.messages ?? []) await page.getByText(text, { exact: true }).waitFor()
  await page.getByText('今晚谁在？').click({ button: 'right' })
  await page.getByTestId('group-message-menu').getByText('删除').tap()
  await page.getByText('今晚谁在？').waitFor({ state: 'detached' })

  await page.getByLabel('群设置').tap()
  await page.getByText('群聊名称').tap()
  await page.getByTestId('change-text').fill('夜宵局')
  await page.getByTestId('change-text-save').tap()
  await page.getByText('群聊名称已更新').waitFor()
  await page.getByTestId('group-invite').tap()
  await page.getByRole('dialog').getByText('陈皮').tap()
  await page.getByTestId('group-invite-confirm').tap()
  await page.getByText('3 位', { exact: true }).waitFor()
  await page.goBack()
  await page.getByRole('heading', { name: '夜宵局' }).waitFor()

  await page.getByLabel('群设置').tap()
  await page.getByTestId('sim-qq-delete-group').tap()
  // the button ignores taps at first, in case of a slow double tap
  await page.waitForTimeout(650)
  await page.getByTestId('group-confirm').tap()
  await page.getByTestId('sim-qq-message-search').waitFor()
  await expect.poll(() => page.getByText('夜宵局').count()).toBe(0)
})

test('the user accepts coins from a friend, and gets back coins that a friend returns', async ({ page, service }) => {
  const friend = service.state.phone.friendsOf('20001').find(({ agent }) => agent.name === '小满')
  const coins = () => service.state.people.get('20001')?.purse.virtual
  await openApp({ page, service }, { location: `/dezIVChat?model_id=${friend?.agent.id}` })
  await page.getByText('18 虚拟币').tap()
  await page.getByTestId('transfer-receive').tap()
  await page.getByText('转账已被领取 · 18 虚拟币').waitFor()
  expect(coins()).toBe(1818)

  await page.getByLabel('更多功能').tap()
  await page.getByText('转账', { exact: true }).tap()
  await page.getByTestId('transfer-amount').fill('20')
  await page.getByTestId('transfer-remark').fill('#退回 宵夜')
  // the enter key only closes the keyboard
  await page.getByTestId('transfer-remark').press('Enter')
  await expect.poll(() => page.getByTestId('transfer-remark').evaluate((field) => field.matches(':focus'))).toBe(false)
  await page.getByTestId('transfer-confirm').tap()
  await page.getByText('转账已退回 · 20 虚拟币').waitFor()
  expect(coins()).toBe(1818)
})
