/*
 * Checks the promotion form without drawing it, from a pasted text to the request that reaches the
 * test service. `fillForm` builds a promotion that is ready to submit, with a stubbed image
 * picker. The tests then submit it under various faults and compare the message shown, the
 * requests sent and what is left in the form. A table at the end covers which links are accepted.
 */
import { beforeEach, expect, test } from 'vitest'
import { tellAppState } from '@/core/appLife'
import { runTestService } from '@/core/testKit'
import { snackSlot } from '@/ui/feedback/slots'
import { submitPromoVideo } from './api'
import { createPromotion } from './promotion'
import { normalizePromotionLink, promotionLinkError } from './promotionLink'

const kit = runTestService()
/**
 * Already in its final form, so it can be compared directly with what is sent.
 */
const LINK = 'https://v.douyin.com/abc123/'
const told = () => snackSlot.get()?.text
/**
 * Leaves out the screenshot's upload, which goes to another path.
 */
const sent = () => kit.service.seen.filter(({ path }) => path === '/user/uploadVideo')

/**
 * Returns a form that can be submitted at once. The link is wrapped in other text and followed by
 * a full stop, as in a real paste, so the tests also cover its extraction.
 */
async function fillForm() {
  const promotion = createPromotion(
    { alive: true, onClose: () => () => {} },
    {
      pickImage: async () => new File(['pixels'], 'a.png', { type: 'image/png' }),
      openAddress: () => 'blob:1',
      closeAddress: () => {},
    },
  )
  // The list is loaded first because a submission compares it with a later one to find out whether
  // a lost request arrived.
  await promotion.videos.refresh()
  promotion.setPromotionLink(`看看这个 ${LINK}。`)
  await promotion.screenshot.choose()
  return promotion
}

beforeEach(() => snackSlot.clear())

test('two taps submit one video with its screenshot, and the form is emptied', async () => {
  const promotion = await fillForm()
  // The first call marks the form as submitting before it waits for anything, so the second one
  // finds the mark and returns false.
  expect(await Promise.all([promotion.submitPromotion(), promotion.submitPromotion()])).toEqual([true, false])
  expect(sent().map(({ body }) => body)).toEqual([
    { video_url: LINK, image: expect.stringContaining('/media/uploads/') },
  ])
  expect([told(), promotion.form.get().linkText, promotion.screenshot.state.get().shown]).toEqual([
    '提交成功，请等待审核',
    '',
    '',
  ])
})

// The first form is filled but never submitted, which leaves its link among the unsaved texts.
test('the link is still there when the user returns to the form, until it is submitted', async () => {
  await fillForm()
  const visit = () => createPromotion({ alive: true, onClose: () => () => {} })
  const again = visit()
  // The kept text arrives after the form is created, so it is polled. It is the whole pasted text,
  // hence `toContain`.
  await expect.poll(() => again.form.get().linkText).toContain(LINK)
  await (await fillForm()).submitPromotion()
  const later = visit()
  // The field starts empty, so polling for an empty text would pass at once. The pause gives a
  // wrongly kept link time to appear.
  await new Promise((resolve) => setTimeout(resolve, 20))
  expect(later.form.get().linkText).toBe('')
})

// The screenshot is uploaded first, so if that fails no video request may go out. The form keeps
// its content throughout, which is why the last try succeeds without filling it in again.
test('a refused screenshot or video shows the reason, and the form stays filled in', async () => {
  const promotion = await fillForm()
  kit.service.faults.add({ path: '/upload/uploadImage', times: 1, refuse: { code: 400, message: '图片太大' } })
  expect(await promotion.submitPromotion()).toBe(false)
  expect([told(), sent().length]).toEqual(['图片太大', 0])
  kit.service.faults.add({ path: '/upload/uploadImage', times: 1, loseAnswer: true })
  expect(await promotion.submitPromotion()).toBe(false)
  expect([told(), sent().length]).toEqual(['网络连接失败', 0])
  kit.service.faults.add({ path: '/user/uploadVideo', times: 1, refuse: { code: 400, message: '链接已提交过' } })
  expect(await promotion.submitPromotion()).toBe(false)
  expect([told(), promotion.isReady()]).toEqual(['链接已提交过', true])
  expect(await promotion.submitPromotion()).toBe(true)
})

// The service stored the video although the answer was lost. The reloaded list holds the link once
// more than before, 1 instead of 0, and this turns the failure into a success.
test('a submission whose answer is lost counts as successful', async () => {
  const promotion = await fillForm()
  kit.service.faults.add({ path: '/user/uploadVideo', times: 1, loseAnswer: true })
  expect(await promotion.submitPromotion()).toBe(true)
  await expect.poll(() => promotion.videos.state.get().value?.submittedToday).toBe(1)
})

test('the submitted videos are reloaded when the user returns to the app', async () => {
  const { videos } = await fillForm()
  // Sent past the form, so its list can't know of the video until it is renewed.
  await submitPromoVideo(LINK, '/media/uploads/1.png')
  tellAppState('hidden')
  tellAppState('resumed')
  await expect.poll(() => videos.state.get().value?.submittedToday).toBe(1)
})

// The host is lower-cased and http becomes https, but the path keeps its capitals. A video id
// needs at least six digits, so 12345 fails. The row with 480 ones makes a link of 519 characters,
// above the limit of 500. In the last row a valid link comes second and doesn't count.
test.each([
  [`标题 ${LINK}。更多`, LINK],
  ['http://V.douyin.com/abc', 'https://v.douyin.com/abc'],
  ['https://v.douyin.com/', undefined],
  ['https://www.douyin.com/video/12345', undefined],
  ['https://www.douyin.com/VIDEO/123456', 'https://www.douyin.com/VIDEO/123456'],
  [
    'https://www.douyin.com/discover?modal_id=7123456789012345678',
    'https://www.douyin.com/discover?modal_id=7123456789012345678',
  ],
  ['https://www.douyin.com/discover?modal_id=abc1234', undefined],
  ['https://www.iesdouyin.com/share/video/1234567/', 'https://www.iesdouyin.com/share/video/1234567/'],
  ['https://notdouyin.com/video/1234567', undefined],
  ['https://a@www.douyin.com/video/1234567', undefined],
  [`https://www.douyin.com/video/1234567?x=${'1'.repeat(480)}`, undefined],
  ['https://example.com/1 https://v.douyin.com/abc', undefined],
])('the video link in "%s" is %s', (text, link) => expect(normalizePromotionLink(text)).toBe(link))

// Spaces alone count as empty too, although they contain no usable link.
test('an empty link shows no error', () => expect(promotionLinkError('  ')).toBeUndefined())
