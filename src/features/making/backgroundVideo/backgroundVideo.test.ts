/*
 * Runs the background video logic against a test service, with the file picker, compression,
 * preview and dialog replaced by small fakes. Most tests call open, which builds a fake page and
 * waits for the first status, then act on the video and read its state, the last snack or the
 * requests the service has seen. Faults queued on the service make single requests fail, lose
 * their answer or return a given status. The last two tests call the status reader and the file
 * helpers directly.
 */
import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { snackSlot } from '@/ui/feedback/slots'
import { createBackgroundVideo } from './backgroundVideo'
import { readBackgroundVideoStatus, UNKNOWN_STATUS } from './backgroundVideoStatus'
import { compressForBackground, formatLength } from './videoFiles'

const app = runTestService()

/**
 * Only the size, the name and the type matter here. The content is zeros, which is enough because
 * the tests never play it.
 */
const fileOf = (size: number, name = 'night.mp4') => new File([new Uint8Array(size)], name, { type: 'video/mp4' })

/**
 * The given tools replace single fakes, so a test names just the step it is about.
 */
async function open(tools: Parameters<typeof createBackgroundVideo>[1] = {}) {
  const closers: (() => void)[] = []
  const page = {
    alive: true,
    onClose(closer: () => void) {
      closers.push(closer)
      return () => {}
    },
    // The page counts as gone before the closers run, so work that they interrupt already finds
    // alive to be false.
    close() {
      page.alive = false
      for (const closer of closers) closer()
    },
  }
  // Collects the addresses of released previews, to show that each is released once.
  const closed: string[] = []
  const video = createBackgroundVideo(page, {
    pickVideo: async () => fileOf(3000),
    compress: async () => fileOf(1000),
    openPreview: async (file) => ({ address: `blob:${file.size}`, seconds: 9, ratio: 1 }),
    closePreview: ({ address }) => void closed.push(address),
    confirm: async () => true,
    ...tools,
  })
  // The first status request starts on creation. Without this wait, its answer could arrive in the
  // middle of a test and use up a fault meant for later.
  await expect.poll(() => video.state.get().loading).toBe(false)
  return { video, page, closed, read: () => video.state.get() }
}

test('a background video can be picked, submitted with its cover, and withdrawn', async () => {
  const { video, closed, read } = await open()
  await video.pickVideo()
  // The address contains the size of the compressed file, which proves that the preview shows the
  // smaller copy and not the original of 3000 bytes.
  expect(read().chosen).toMatchObject({ originalBytes: 3000, preview: { address: 'blob:1000' } })
  app.service.faults.add({
    path: '/user/background-video/upload',
    times: 1,
    refuse: { code: 500, message: '服务繁忙' },
  })
  await video.submit('/media/cover.jpg')
  // After a refusal the chosen file is still there, so the user can submit it again without
  // picking it anew.
  expect([snackSlot.get()?.text, read().busy, read().chosen?.file.size]).toEqual(['服务繁忙', false, 1000])
  // The second call finds the first one busy and sends nothing. With the refused attempt from
  // before, that makes two uploads and not three.
  await Promise.all([video.submit('/media/cover.jpg'), video.submit('/media/cover.jpg')])
  expect(app.service.seen.filter(({ path }) => path.endsWith('/upload'))).toHaveLength(2)
  expect([closed, read().chosen, read().status.pendingStatus]).toEqual([['blob:1000'], undefined, 'PENDING_REVIEW'])
  expect(read().status.pendingCoverUrl).toMatch(/cover.jpg$/)
  await video.withdraw()
  expect([snackSlot.get()?.text, read().status.pendingStatus]).toEqual(['已撤回', ''])
})

test('too large or unplayable files are refused with the reason', async () => {
  // The fake compression reads this variable on each call, so changing it changes the next result.
  let size = UNKNOWN_STATUS.maxBytes
  const { video, read } = await open({ compress: async () => fileOf(size) })
  await video.pickVideo()
  expect(read().chosen?.file.size).toBe(size)
  // The limit itself is allowed, one byte more is not. Both sizes round to 12.0MB in the message.
  // The refusal comes before the old preview is closed, so the earlier choice stays intact.
  size += 1
  await video.pickVideo()
  expect(snackSlot.get()?.text).toBe('压缩后仍有 12.0MB，超过 12.0MB 上限，请选更短的片段')
  expect(read().chosen?.preview).toBeDefined()
  // if the video wasn't compressed, the message doesn't say so
  const large = fileOf(size)
  // Picker and compression return the same File object, which is how pickVideo recognizes that
  // nothing was compressed.
  const plain = await open({ pickVideo: async () => large, compress: async () => large })
  await plain.video.pickVideo()
  expect(snackSlot.get()?.text).toBe('这个视频有 12.0MB，超过 12.0MB 上限，请选更短的片段')
  const broken = await open({ openPreview: () => Promise.reject(new Error('codec')) })
  await broken.video.pickVideo()
  expect([snackSlot.get()?.text, broken.read().chosen]).toEqual(['这个视频无法播放，换一个试试', undefined])
})

test('a video that needs no review is live at once, even if the answer gets lost', async () => {
  const status = { background_video_url: '', review_enabled: false }
  const answer = (data: object) =>
    app.service.faults.add({ path: '/user/background-video/status', times: 1, refuse: { code: 200, data } })
  // Used up by the first status request in open. It says that no review is needed, so the
  // submission waits for a live address.
  answer(status)
  const { video, read } = await open()
  await video.pickVideo()
  app.service.faults.add({ path: '/user/background-video/upload', times: 1, loseAnswer: true })
  // One answer is for the check whether the lost upload has arrived, the other for the reload
  // after it. The live address has changed from empty to a new one, so the upload counts as done.
  answer({ ...status, background_video_url: '/media/uploads/1.mp4' })
  answer({ ...status, background_video_url: '/media/uploads/1.mp4' })
  await video.submit('')
  expect([snackSlot.get()?.text, read().chosen]).toEqual(['背景视频已生效，正在主页循环播放', undefined])
})

test('the compression of a video ends when the user cancels it or closes the page', async () => {
  const { video, page, read } = await open({
    compress: (file, _tell, signal) => new Promise((done) => signal.addEventListener('abort', () => done(file))),
  })
  // Closing the page has to come last, because nothing can be picked on a page that is no longer
  // alive.
  for (const cancel of [video.cancelCompressing, page.close]) {
    const picking = video.pickVideo()
    // Progress 0 shows that the compression has started. Cancelling earlier would find nothing to
    // abort.
    await expect.poll(() => read().compressing).toBe(0)
    cancel()
    await picking
    expect([read().compressing, read().chosen]).toEqual([undefined, undefined])
  }
})

test('users are asked before they leave without submitting the video they have chosen', async () => {
  let isSure = false
  const { video } = await open({ confirm: async () => isSure })
  expect(await video.mayLeave()).toBe(true)
  await video.pickVideo()
  expect(await video.mayLeave()).toBe(false)
  isSure = true
  expect(await video.mayLeave()).toBe(true)
  isSure = false
  await video.submit('')
  // The dialog would still answer no, so true means that nobody was asked: the submission has
  // cleared the choice.
  expect(await video.mayLeave()).toBe(true)
})

test('limits that the service leaves out keep their last known values', () => {
  const known = { ...UNKNOWN_STATUS, eligible: false, ineligibleReasons: ['等级不足'], maxBytes: 5 }
  // A 0 is not a boolean, so it is ignored and the known value stays. Fields that are absent keep
  // theirs as well.
  expect(readBackgroundVideoStatus({ review_enabled: 0 }, known)).toEqual(known)
  // The limit is cut to whole bytes, 9.9 to 9. An eligible value of 1 doesn't count as true, and
  // null reasons become an empty list instead of keeping the old ones.
  const changed = { max_bytes: 9.9, review_enabled: false, eligibility: { eligible: 1, reasons: null } }
  expect(readBackgroundVideoStatus(changed, known)).toMatchObject({
    maxBytes: 9,
    reviewEnabled: false,
    eligible: false,
    ineligibleReasons: [],
  })
})

test('the compressed copy of a video is only used if it is smaller', async () => {
  const copy = (result: () => Promise<File | undefined>) =>
    compressForBackground(fileOf(100), () => {}, new AbortController().signal, result).then(({ size }) => size)
  expect(await copy(async () => fileOf(60))).toBe(60)
  // An empty result is smaller too, but it is no video, so the original is used. A larger copy and
  // a failed compression end the same way.
  expect(await copy(async () => fileOf(0))).toBe(100)
  expect(await copy(async () => fileOf(160))).toBe(100)
  expect(await copy(() => Promise.reject(new Error('busy')))).toBe(100)
  // Seconds are cut, not rounded: 59.9 stays below a minute, and 95 is 60 + 35.
  expect([59.9, 60, 95].map(formatLength)).toEqual(['59 秒', '1 分 0 秒', '1 分 35 秒'])
})
