import { expect, test } from 'vitest'
import { runTestService } from '../testKit'
import { findUploadedUrl, uploadFile, uploadImage } from './upload'

const kit = runTestService()

const picture = (type = 'image/png') => new File(['pixels'], 'a.png', { type })

test('an uploaded picture can be loaded from the URL in the answer', async () => {
  const kept = await fetch(await uploadImage(picture()))
  expect([await kept.text(), kept.headers.get('content-type')]).toEqual(['pixels', 'image/png'])
})

test('an upload works even if the caller sets a content type without a boundary', async () => {
  const options = { headers: { 'Content-Type': 'multipart/form-data' } }
  expect(await uploadImage(picture(), { options })).toContain('/media/uploads/')
})

test('a refused upload throws the message of the service or the fallback, and a missing URL is an error', async () => {
  await expect(uploadImage(picture('text/plain'))).rejects.toThrow('仅支持上传图片')
  kit.service.faults.add({ path: '/upload/uploadImage', times: 1, refuse: { code: 500, message: ' ' } })
  await expect(uploadFile('/upload/uploadImage', picture(), { refusal: '没传上去' })).rejects.toThrow('没传上去')
  kit.service.faults.add({ path: '/upload/uploadImage', times: 1, refuse: { code: 200, data: {} } })
  await expect(uploadImage(picture())).rejects.toThrow('未获取到图片地址')
})

test.each([
  [' https://a/b ', 'https://a/b'],
  [{ url: '', data: { image_url: 'https://a/b' } }, 'https://a/b'],
  [{ result: { ossUrl: 'https://a/b' } }, 'https://a/b'],
  [{ result: [] }, undefined],
  [null, undefined],
])("the uploaded file's URL in the answer %j is %s", (answer, address) => expect(findUploadedUrl(answer)).toBe(address))
