/*
 * Tests how a skin, or the lack of one, decides a bubble's colors, and how text stays readable on
 * transparent bubbles.
 */
import { expect, test } from 'vitest'
import { type BubbleSkin, bubblePaletteFor, ensureOpacity80, framePathOf, skinKeyOf } from './bubblePalette'

const skinOf = (styleKey: string): BubbleSkin => ({ styleKey, assetKey: '', imageUrl: '' })

test('a known bubble skin sets all colors, even if its key is written differently', () => {
  const skin = skinOf(' Cyber-Candy ')
  // `mine` picks the first color of a pair. The red text and the bubble color 0 are ignored
  // because the skin is known.
  const palette = bubblePaletteFor({ skin, mine: true, readable: true, textColor: 0xffff0000, bubbleColor: 0 })
  expect(palette).toEqual({ bubble: 0xff54d5df, text: 0xff102e36, border: 0xff42c9e7, shadow: 0x544bd5ee })
  expect(framePathOf(skinKeyOf(skin))).toBe('assets/images/chat_bubbles/cyber-candy-frame.png')
})

test('an unknown bubble skin gives the default look', () => {
  // Plain objects inherit `constructor`, so a lookup that accepts inherited names would take it
  // for a skin.
  for (const key of ['winter', 'constructor', ''])
    expect(bubblePaletteFor({ skin: skinOf(key), mine: false })).toMatchObject({ bubble: 0xff252533, text: 0xffffffff })
  expect(framePathOf('constructor')).toBeUndefined()
})

test('the text is readable on every bubble color', () => {
  const paint = (bubbleColor?: number) => bubblePaletteFor({ mine: false, readable: true, bubbleColor })
  // 0x80 is about 50% opacity, so it is raised to 80%, which is 0xcc.
  expect(paint(0x80ffffff)).toMatchObject({ bubble: 0xccffffff, text: 0xff1b1626 })
  expect(paint()).toMatchObject({ bubble: 0xff252533, text: 0xffffffff })
  expect([0xb3101020, 0xe6101020].map(ensureOpacity80)).toEqual([0xcc101020, 0xe6101020])
})
