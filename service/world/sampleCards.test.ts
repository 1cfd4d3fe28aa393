/*
 * Checks which characters a drafted card gets from its theme: roles named in the theme, given
 * names for several of a kind, and two strangers when it names nobody.
 */
import { expect, test } from 'vitest'
import { readObjectList, readText } from '@/core/json'
import { draftCard } from './sampleCards'

test.each([
  ['深夜的灯塔里，一个老船长和两个落难的水手', ['老船长', '小北', '青禾']],
  ['合租屋里三个性格迥异的室友', ['阿岚', '小北', '青禾']],
  ['开一家面馆，和一位老厨师、一个学徒一起熬过冬天', ['老厨师', '学徒']],
  ['海边修船厂里，一对拌嘴的师徒和一个老船长', ['师父', '徒弟', '老船长']],
  ['一个雨夜，有人敲门', ['引路人', '后来者']],
  ['模拟人生，从一个实习生开始', ['引路人', '后来者']],
])('the theme "%s" gives the cast %j', (theme, names) => {
  const { cast } = draftCard(theme, false, () => '1')
  expect(readObjectList(cast, ({ name }) => readText(name))).toEqual(names)
})
