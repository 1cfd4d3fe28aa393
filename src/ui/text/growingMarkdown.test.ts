import { lexer } from 'marked'
import { expect, test } from 'vitest'
import { AS_WRITTEN, createMarkdownReader } from './growingMarkdown'

const PARTS = [
  '# 题\n\n话说**从前**有座山\n山里有座庙\n\n',
  '- 一\n\n- 二\n  - 二之一\n\n  还是二\n\n- 三\n\n1. 甲\n2. 乙\n\n',
  '```js\nconst a = 1\n\n- 不是列表\n```\n\n',
  '标题\n===\n\n> 引文\n> 第二行\n接着写\n\n',
  '| 甲 | 乙 |\n| - | -: |\n| 1 | 2 |\n\n',
  '<div>\n块\n</div>\n\n- - -\n\n* 点\n\n    缩进\n\n末了\r\n第二行',
]

test('a growing Markdown text is parsed as if it had come at once, and finished blocks are reused', () => {
  for (const size of [1, 3, 7, 40]) {
    for (const text of [
      PARTS.join(''),
      PARTS.toReversed().join(''),
      `[网](x) 与 [站]\n\n${PARTS[0]}[站]: https://a.cn\n\n完`,
      `[网] 与 [站]\n\n${PARTS[0]}> [站]: https://a.cn\n\n- [网]: https://b.cn\n\n完`,
    ]) {
      const read = createMarkdownReader()
      for (let end = size; end < text.length + size; end += size) {
        const grown = text.slice(0, end)
        expect(JSON.stringify(read(grown))).toBe(JSON.stringify(lexer(grown, { gfm: true, breaks: true })))
      }
    }
  }
  const read = createMarkdownReader()
  const [first] = read('一\n\n二\n\n三\n\n四')
  expect(read('一\n\n二\n\n三\n\n四五')[0]).toBe(first)
  expect(read('换了')).toHaveLength(1)
})

test('endless nesting and oversized tables are shown as plain text', () => {
  const table = `${'|a'.repeat(750)}\n${'|-'.repeat(750)}\n${'|\n'.repeat(1500)}`
  const start = performance.now()
  for (const text of ['- '.repeat(3000), '> '.repeat(3000), '*a '.repeat(1500) + 'a* '.repeat(1500), table]) {
    const [first, last] = createMarkdownReader()(`先说一句\n\n还有一句\n\n${text}好`).slice(-2)
    expect(last ?? first).toEqual({ type: AS_WRITTEN, raw: expect.stringMatching(/好$/) })
  }
  expect(performance.now() - start).toBeLessThan(1000)
  expect(createMarkdownReader()(`${'_*'.repeat(1500)}海`)[0]).toMatchObject({ tokens: [{ type: AS_WRITTEN }] })
  expect(createMarkdownReader()('| 甲 | 乙 |\n| - | - |\n| 1 |')[0]).toMatchObject({ type: 'table' })
})
