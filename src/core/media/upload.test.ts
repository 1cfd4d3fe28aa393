import { expect, test } from 'vitest'
import { runTestService } from '../testKit'
import { findUploadedUrl, uploadFile, uploadImage } from './upload'

const kit = runTestService()

const picture = (type = 'image/png') => new File(['pixels'], 'a.png', { type })

test('a picture goes up and can be fetched at the address of the answer', async () => {
  const kept = await fetch(await uploadImage(picture()))
  expect([await kept.text(), kept.headers.get('content-type')]).toEqual(['pixels', 'image/png'])
})

test('a content type that is given along does not lose the marks between the parts', async () => {
  const options = { headers: { 'Content-Type': 'multipart/form-data' } }
  expect(await uploadImage(picture(), { options })).toContain('/media/uploads/')
})

test('what the service refuses is told in its words, also where an answer holds no address', async () => {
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
])('address in the answer %j', (answer, address) => expect(findUploadedUrl(answer)).toBe(address))
