import { beforeEach, expect, test } from 'vitest'
import { settings } from '@/core/settings'
import { wrapPlainTextAsHtml } from '../intro/introText'
import { prepareAuthorContent, rewriteViewportHeightUnits, stripActiveContent } from './authorContent'
import { buildChatHtmlDocument } from './chatHtmlDocument'
import {
  chooseFrameMode,
  hasAnimatedContent,
  isStillContent,
  isTooLarge,
  usesOnlyAllowedRemoteHosts,
} from './contentChecks'

beforeEach(() => void Object.assign(settings, { apiBaseUrl: 'http://127.0.0.1:4173', mediaHosts: ['media.test'] }))

const plain = { scriptsAllowed: false, introMode: false }

test.each([
  ['<SCRIPT src=a>x</SCRIPT >b', 'b'],
  ['a<script>b', 'ab'],
  ["<p onclick='x()'>a</p>", '<p>a</p>'],
  ['<img onload=x alt=a>', '<img alt=a>'],
  ['<a href="javascript:x()" id=a>b</a>', '<a  id=a>b</a>'],
  ['<iframe src=a>b</iframe><embed src=a/>c', 'c'],
  ['<object data=a>b', 'b'],
  ['<script>a</script>b<script>c</script>d', 'bd'],
  ['1 < 2 <b>on = 3</b>', '1 < 2 <b>on = 3</b>'],
])('removes scripts, event handlers and embedded pages from %s', (html, rest) =>
  expect(stripActiveContent(html)).toBe(rest),
)

test('collects all closed style elements in their order', () => {
  const html = '<style>a{}</style/>1<STYLE media=x>b{}</STYLE >2<style>open'
  expect(prepareAuthorContent(html, plain)).toEqual({ body: '12<style>open', authorCss: 'a{}\nb{}\n' })
})

test('web fonts are removed from introductions, and local fonts are kept', () => {
  const html = `<style>@import url(//a.test/b.css);@font-face{src:url(https://fonts.gstatic.com/a)}@font-face{src:local(b)}</style><link rel=stylesheet href="//a.test/c"><link rel=icon>`
  expect(prepareAuthorContent(html, { ...plain, introMode: true })).toEqual({
    body: '<link rel=icon>',
    authorCss: '@font-face{font-display:swap;src:local(b)}\n',
  })
  expect(prepareAuthorContent(html, plain).authorCss).toContain('@import')
})

test('viewport heights are replaced by the height of the app, in styles but not in text', () => {
  const lengths = ['100vh', '50dvh', '-20vh', '33.5svh', '.5vh', 'a1vh', '1vh-x', '1vhx']
  expect(lengths.map(rewriteViewportHeightUnits)).toEqual([
    'var(--ci-vh)',
    'calc(var(--ci-vh) * 0.5)',
    'calc(var(--ci-vh) * -0.2)',
    'calc(var(--ci-vh) * 0.335)',
    'calc(var(--ci-vh) * 0.005)',
    'a1vh',
    '1vh-x',
    '1vhx',
  ])
  const html = '<style>p{top:9vh}</style><p style="height:100vh">100vh</p>'
  expect(prepareAuthorContent(html, { ...plain, viewportHeight: 800 })).toEqual({
    body: '<p style="height:var(--ci-vh)">100vh</p>',
    authorCss: 'p{top:calc(var(--ci-vh) * 0.09)}\n',
  })
  expect(prepareAuthorContent(html, plain).body).toContain('height:100vh')
})

test('the HTML document gets the text color, padding and fonts of the app, and scrolls only in page mode', () => {
  const input = { ...plain, html: 'a', textColor: 0x80ff0000 }
  const chat = buildChatHtmlDocument({ ...input, viewportHeight: 800 })
  expect(chat.css).toContain('color:#ff0000')
  expect(chat.css).toContain('--ci-vh:800.0px')
  expect(chat.css).toContain('padding-bottom:22px')
  const page = buildChatHtmlDocument({ ...input, pageMode: true, introMode: true, bottomInset: 30.2 })
  expect(page.css).toContain('padding-bottom:53px')
  expect(page.css).toContain('local("Noto Serif CJK SC")')
  expect([chat.scrolls, page.scrolls, page.scriptUrl]).toEqual([false, true, undefined])
})

test('the content and the permission for scripts decide what a frame may load and run', () => {
  const remote = (address: string) => `<img src="${address}">`
  expect(
    [
      'https://media.test/a',
      'HTTPS://MEDIA.TEST/a',
      'http://127.0.0.1:4173/media/a',
      'http://media.test/a',
      'https://evil.test/a',
    ].map((address) => usesOnlyAllowedRemoteHosts(remote(address))),
  ).toEqual([true, true, true, false, false])
  expect(usesOnlyAllowedRemoteHosts(`${remote('https://media.test/a')}${remote('https://evil.test/a')}`)).toBe(false)
  expect(chooseFrameMode('<p>a</p>', false, false)).toBe('closed')
  expect(chooseFrameMode(remote('https://media.test/a'), false, false)).toBe('hosts')
  expect(chooseFrameMode('<script>a</script>', false, true)).toBe('open')
  expect([chooseFrameMode('<p>a</p>', true, false), chooseFrameMode('<p onclick=a>', true, false)]).toEqual([
    'open',
    'scripts',
  ])
})

test('a picture can replace only pages without animations, scripts and external content', () => {
  expect([hasAnimatedContent('url(a.gif)'), hasAnimatedContent('<img src="a.APNG?1">')]).toEqual([true, true])
  expect(hasAnimatedContent('<img src="gifts.png">')).toBe(false)
  expect(isStillContent('<svg xmlns="http://www.w3.org/2000/svg"/>', 'closed')).toBe(true)
  expect(isStillContent('<img src="//a.test/a">', 'open')).toBe(false)
  expect(isStillContent('<p>a</p>', 'scripts')).toBe(false)
})

test('plain introductions are escaped and keep their line breaks, and HTML introductions stay unchanged', () => {
  expect(wrapPlainTextAsHtml(' 1 < 2\n& 3 ')).toContain('>1 &lt; 2\n&amp; 3</div>')
  for (const html of ['<P>a</P>', '<br/>', '<!-- a -->b', '<!doctype html>'])
    expect(wrapPlainTextAsHtml(html)).toBe(html)
  expect(wrapPlainTextAsHtml('a <3 b')).toContain('&lt;3')
})

test('long texts of repeated HTML fragments are processed within three seconds', () => {
  const pieces = [
    '<script',
    '<style>',
    '<iframe ',
    ' on',
    '<link ',
    '@import url(',
    ' style="',
    '{',
    '1',
    ' href= ',
    '.gif?',
  ]
  const start = performance.now()
  for (const piece of pieces) {
    const html = piece.repeat(200_000 / piece.length)
    prepareAuthorContent(html, { ...plain, introMode: true, viewportHeight: 800 })
    hasAnimatedContent(html)
    chooseFrameMode(html, true, false)
    isStillContent(html, 'open')
  }
  expect(performance.now() - start).toBeLessThan(3000)
  expect([isTooLarge('<p>a</p>'.repeat(100_000)), isTooLarge('<p>a</p>')]).toEqual([true, false])
})
