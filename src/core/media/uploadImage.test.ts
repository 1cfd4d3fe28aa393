import { afterAll, beforeAll, expect, test } from 'vitest'
import { type RunningService, startService } from '#service/server'
import { session } from '../session'
import { settings } from '../settings'
import { findUploadedUrl, uploadImage } from './uploadImage'

let service: RunningService
beforeAll(async () => {
  service = await startService()
  Object.assign(settings, service.settings)
  const { token, refresh_token } = service.signIn('13800000001')
  await session.saveTokens(token, refresh_token)
})
afterAll(() => service.stop())

test('a picture goes up and can be fetched at the address of the answer', async () => {
  const address = await uploadImage(new File(['pixels'], 'a.png', { type: 'image/png' }))
  const kept = await fetch(String(address))
  expect([await kept.text(), kept.headers.get('content-type')]).toEqual(['pixels', 'image/png'])
  expect(service.wrongRequests()).toEqual([])
})

test.each([
  [' https://a/b ', 'https://a/b'],
  [{ url: '', data: { image_url: 'https://a/b' } }, 'https://a/b'],
  [{ result: [] }, undefined],
  [null, undefined],
])('address in the answer %j', (answer, address) => expect(findUploadedUrl(answer)).toBe(address))
