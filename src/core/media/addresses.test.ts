import { expect, test } from 'vitest'
import { isOwnMediaHost, resolveMediaUrl, variantUrl } from './addresses'

const hosts = { apiBaseUrl: 'https://lanting.test/api', mediaHosts: ['pics.store.test', '.provider.test'] }

test.each([
  ['https://LANTING.test/a', true],
  ['https://www.lanting.test:8080/a', true],
  ['https://PICS.store.test/a', true],
  ['https://x.provider.test/a', true],
  ['https://provider.test/a', false],
  ['https://evilprovider.test/a', false],
  ['https://x.provider.test.evil.test/a', false],
  ['/a.png', false],
  ['', false],
])('%s is on a media host of the app: %s', (address, own) => expect(isOwnMediaHost(address, hosts)).toBe(own))

test.each([
  [' https://lanting.test/a.JPG ', 'https://lanting.test/a.JPG.thumb.jpg'],
  ['https://lanting.test/a.png', 'https://lanting.test/a.png.thumb.jpg'],
  ['https://lanting.test/a.png?x=1', undefined],
  ['https://lanting.test/a.gif', undefined],
  ['https://other.test/a.png', undefined],
  ['ftp://lanting.test/a.png', undefined],
  ['', undefined],
])('the thumbnail URL of "%s" is %s', (address, copy) => expect(variantUrl(address, 'thumb', hosts)).toBe(copy))

test.each([
  ['  ', ''],
  ['data:image/png;base64,AA', 'data:image/png;base64,AA'],
  ['https://other.test/a', 'https://other.test/a'],
  ['/up/a.png', 'https://api.test/up/a.png'],
  ['up/a.png', 'https://api.test/up/a.png'],
])('the media address "%s" becomes the URL "%s"', (text, address) =>
  expect(resolveMediaUrl(text, 'https://api.test')).toBe(address),
)
