import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { PageStack } from '@/core/router/PageStack'
import { router, stack } from '@/core/router/router'
import { cropImage } from './cropImage'
import { openImageViewer } from './openImageViewer'

beforeEach(async () => {
  await render(
    <div style={{ height: 700 }}>
      <PageStack stack={stack} failed={() => null} />
    </div>,
  )
  void router.pushPage(<p>post</p>)
})

/** left half red, right half blue */
async function drawPhoto() {
  const canvas = new OffscreenCanvas(400, 200)
  const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D
  context.fillStyle = 'red'
  context.fillRect(0, 0, 200, 200)
  context.fillStyle = 'blue'
  context.fillRect(200, 0, 200, 200)
  return new File([await canvas.convertToBlob()], 'photo.png')
}

test('a crop returns the chosen part as a JPEG, and undefined if it is cancelled', async () => {
  const options = { title: '裁剪头像', ratios: [1], maxWidth: 100, quality: 90 } as const
  const photo = await drawPhoto()
  const crop = cropImage(photo, options)
  await page.getByText('完成').click()
  const file = (await crop) as File
  const { width, height } = await createImageBitmap(file)
  expect([file.name, file.type, width, height]).toEqual(['photo.jpg', 'image/jpeg', 100, 100])
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  const givenUp = cropImage(photo, options)
  await page.getByText('取消').click()
  expect(await givenUp).toBeUndefined()
  await expect(cropImage(new File(['no picture'], 'a.jpg'), options)).rejects.toThrow()
})

test('the cropped picture is what was shown, even if the finger was lifted while moving', async () => {
  const crop = cropImage(await drawPhoto(), { title: '裁剪头像', ratios: [1] })
  const done = page.getByRole('button', { name: '完成' })
  await expect.element(done).toBeEnabled()
  const frame = document.querySelector('[data-testid=cropper]') as HTMLElement
  const tell = (type: string, clientX: number) =>
    (type === 'mousedown' ? frame : document).dispatchEvent(
      new MouseEvent(type, { clientX, clientY: 300, bubbles: true }),
    )
  tell('mousedown', 10)
  tell('mousemove', 400)
  tell('mouseup', 400)
  await new Promise(requestAnimationFrame)
  await done.click()
  const context = new OffscreenCanvas(200, 200).getContext('2d') as OffscreenCanvasRenderingContext2D
  context.drawImage(await createImageBitmap((await crop) as File), 0, 0)
  const [red = 0, , blue = 0] = context.getImageData(180, 100, 1, 1).data
  expect([red > 200, blue > 50]).toEqual([true, false])
})

test('the image viewer shows its position and an error for broken pictures, and closes with back', async () => {
  const broken = 'data:image/png,broken'
  const closed = openImageViewer([broken, broken, broken], 7)
  await expect.element(page.getByText('3 / 3')).toBeVisible()
  await expect.element(page.getByLabelText('图片加载失败').first()).toBeInTheDocument()
  await router.back()
  await closed
  await expect.element(page.getByText('3 / 3')).not.toBeInTheDocument()
  await openImageViewer([])
})
