import { expect } from 'vitest'
import { openApp, test } from './kit'

test("the user buys a gift for a friend in the phone's store and finds it in the orders", async ({ page, service }) => {
  await openApp({ page, service }, { location: '/simMicroStore' })
  await page.getByTestId('micro-store-search').tap()
  await page.getByTestId('micro-search-input').fill('热汤')
  await page.getByRole('button', { name: '搜索', exact: true }).tap()
  await page.getByTestId('micro-search').getByText('巷口热汤面').tap()
  await page.getByTestId('micro-product-shop').tap()
  await page.getByTestId('micro-shop').getByText('姜茶一壶').tap()
  const product = page.getByTestId('micro-product').last()
  await product.getByRole('button', { name: '增加' }).tap()
  // choosing a product closes all pages that led to it
  await product.getByTestId('micro-product-cart').tap()
  await page.getByText('已加入购物车 · 2 件').waitFor()
  // the tab is where the button was, so a tap within half a second would count as a double tap
  await page.waitForTimeout(600)

  await page.locator('nav').getByText('购物车').tap()
  await page.getByTestId('micro-cart-all').tap()
  await page.getByText('24 虚拟币').waitFor()
  await page.getByTestId('micro-cart-checkout').tap()
  const sheet = page.getByTestId('micro-checkout')
  await sheet.getByText('送给好友', { exact: true }).tap()
  // the button ignores taps at first, in case of a slow double tap
  await page.waitForTimeout(600)
  await sheet.getByTestId('micro-checkout-submit').tap()
  await page.getByText('2 件商品购买成功，均已送达').waitFor()

  await page.getByText('收礼人 沈砚').first().tap()
  await page.getByTestId('micro-order').getByText('沈砚 · 智能体好友').waitFor()
  expect(service.state.people.get('20001')?.purse.virtual).toBe(1776)
})
