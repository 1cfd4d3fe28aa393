import { expect, test } from 'vitest'
import { parseApiEnvelope } from './envelope'
import type { ApiAnswer, ApiRequest } from './exchange'
import {
  apiErrorTextOr,
  type FailureKind,
  isPhoneBindRequired,
  mapRequestFailure,
  RequestFailure,
  raisingCall,
} from './failures'

const parse = (status: number, body: unknown, headers = {}) => parseApiEnvelope(status, new Headers(headers), body)

test.each([
  [200, { code: '0', message: ' ok ', data: [1] }, { success: true, code: 0, message: ' ok ', data: [1], extra: {} }],
  [200, { code: 200.0 }, { success: true, code: 200, data: undefined }],
  [200, { code: 500, message: 'no' }, { success: false, code: 500 }],
  [200, { code: 201 }, { success: false, code: 201 }],
  [200, { code: 'x', msg: 'bad' }, { success: true, code: 200, message: '', extra: { msg: 'bad' } }],
  [204, 'OK', { success: true, code: 204, data: 'OK', message: '' }],
])('an answer %i %j is read as %j', (status, body, expected) => {
  expect(parse(status, body)).toMatchObject(expected)
})

test('"has more" is read from the data, the envelope or a header of the answer', () => {
  const more = [
    parse(200, { data: { has_more: 'no idea', hasMore: false }, hasMore: '1' }),
    parse(200, { data: { hasMore: 0 }, has_more: true }),
    parse(200, { data: [] }, { 'x-has-more': ' True ' }),
    parse(200, [], { 'x-has-more': '0' }),
    parse(200, { data: [] }),
  ]
  expect(more.map((envelope) => envelope.hasMore)).toEqual([true, false, true, false, undefined])
})

test('a failed request shows the message of the service, or a default one for its kind', () => {
  const request = {} as ApiRequest
  const words = (kind: FailureKind, status?: number, body?: unknown) => {
    const answer: ApiAnswer | undefined = status ? { status, body, headers: new Headers(), request } : undefined
    return mapRequestFailure(new RequestFailure(kind, answer)).message
  }
  expect([
    words('timeout'),
    words('connection'),
    words('unknown'),
    words('badAnswer', 400, { message: ' 名字太长 ' }),
    words('badAnswer', 403, { message: 'null', msg: '无权限' }),
    words('badAnswer', 502, '<html>'),
  ]).toEqual(['请求超时，请检查网络', '网络连接失败', '未知错误', '名字太长', '无权限访问', '请求失败 (502)'])
})

test('a refused call throws its code with the message of the service, or with the fallback', async () => {
  const call = (body: unknown) => raisingCall('签到失败', Promise.resolve(parse(200, body)))
  expect(await call({ code: 0, data: null })).toBeUndefined()
  await expect(call({ code: 500, message: '  ' })).rejects.toMatchObject({ message: '签到失败', code: 500 })
  const refusal = await call({ code: 500, message: ' 已签到 ' }).catch((error) => error)
  expect(apiErrorTextOr(refusal, '出错了')).toBe('已签到')
  expect(String(refusal)).toBe('ApiException(500): 已签到')
  expect(apiErrorTextOr(new TypeError('x is undefined'), '出错了')).toBe('出错了')
  expect(isPhoneBindRequired(refusal)).toBe(false)
})
