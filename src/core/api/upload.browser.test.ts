import { expect, test } from 'vitest'
import { apiPost, raisingCall } from '.'

const picture = () => {
  const body = new FormData()
  body.append('file', new Blob([new Uint8Array(3_000_000)]), 'picture.png')
  return body
}

test('an upload reports its progress, and throws a clear error if it fails or is cancelled', async () => {
  const steps: [number, number][] = []
  const onSendProgress = (sent: number, total: number) => steps.push([sent, total])
  // The server of these tests takes no uploads: it reads them and answers 404.
  const refused = raisingCall('', apiPost('/upload/uploadImage', { body: picture(), onSendProgress }))
  await expect(refused).rejects.toMatchObject({ message: '资源不存在', code: 404 })
  const [sent = 0, total] = steps.at(-1) ?? []
  expect([sent > 3_000_000, sent === total]).toEqual([true, true])

  const nobody = raisingCall('', apiPost('http://127.0.0.1:9/upload', { body: picture() }))
  await expect(nobody).rejects.toThrow('网络连接失败')
  const giveUp = new AbortController()
  const cancelled = apiPost('/upload/uploadImage', { body: picture(), signal: giveUp.signal })
  giveUp.abort()
  await expect(cancelled).rejects.toMatchObject({ kind: 'cancelled' })
})
