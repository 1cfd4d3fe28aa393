/*
 * Checks both directions of a link: `tieOf` words it from the speaker's side, and `recallTie`
 * finds it again by name or role.
 */
import { expect, test } from 'vitest'
import { recallTie, tieOf } from './ties'

test.each([
  ['师父', true, '江烬是我的师父。'],
  ['师父', false, '江烬是我的徒弟。'],
  ['创造者', false, '我是江烬的创造者。'],
  ['宿敌', false, '我和江烬是宿敌。'],
  ['前男友', true, '江烬是我的前男友。'],
  ['暗恋', false, '江烬暗恋我。'],
  ['', true, '江烬是我的熟人。'],
])('%s, told by the first: %s', (label, isFirst, text) => {
  expect(tieOf('江烬', label, isFirst).text).toBe(text)
})

/**
 * None of these answers for a "哥哥": `asksFor` looks for "兄" in its place, which "表姐弟" lacks.
 */
const ties = [tieOf('江烬', '师父', true), tieOf('沈砚', '旧友', true), tieOf('阿舟', '表姐弟', false)]
test.each([
  ['你有师父吗？', '江烬是我的师父。'],
  ['你师父是谁', '江烬是我的师父。'],
  ['你认识江烬吗？', '认识。江烬是我的师父。'],
  ['你还记得沈砚吗', '我和沈砚是旧友。'],
  ['你有朋友吗', '我和沈砚是旧友。'],
  ['你有表弟吗', '我和阿舟是表姐弟。'],
  ['你有男朋友吗', undefined],
  ['你有哥哥吗', undefined],
  ['你把我当朋友吗', undefined],
  ['你是我师父吗', undefined],
  ['你吃饭了吗', undefined],
  ['江烬今天来找我了', undefined],
])('%s', (question, answer) => {
  expect(recallTie(question, ties)).toBe(answer)
})
