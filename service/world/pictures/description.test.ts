/*
 * Checks that Chinese descriptions lead to the expected scene and to the expected looks of the
 * first figure. Where chance may choose between several hair styles, the pattern accepts each of
 * them.
 */
import { expect, test } from 'vitest'
import { chanceOf } from '../chance'
import { readDescription } from './description'

test.each([
  [
    '温柔学长，白衬衫，金丝眼镜，图书馆窗边，画风：水彩',
    'study',
    { hair: /short|messy/, clothes: /^#eceff5/, hasGlasses: /true/ },
  ],
  [
    '银发狐耳少女，红白和服，樱花夜景',
    'blossom',
    { hair: /long|bob|tail/, hairColor: /^#c9ccd8/, clothes: /^#a3423a/ },
  ],
  ['猫系男友，卫衣兜帽，沙发上', 'study', { figure: /person/, hair: /hood/ }],
  ['一只黑猫，雪夜', 'snow', { figure: /cat/, hairColor: /^#231d2b/ }],
])('reads the scene and the looks of a picture from "%s"', (text, scene, look) => {
  const portrait = readDescription(text, chanceOf(text))
  expect(portrait.scene).toBe(scene)
  // String() lets one kind of check serve all parts: a hasGlasses of true becomes "true" and can
  // be matched by a pattern.
  for (const [part, wanted] of Object.entries(look)) expect(String(portrait.looks[0]?.[part as 'hair'])).toMatch(wanted)
})
