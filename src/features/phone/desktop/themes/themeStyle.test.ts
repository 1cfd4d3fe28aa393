/*
 * Checks how color texts become CSS colors, and which style keys and settings lead to the native
 * desktop.
 */
import { expect, test } from 'vitest'
import { readThemeColor, themeStyleOf, usesNativeDesktop } from './themeStyle'

test('reads theme colors with and without opacity, and uses the default for invalid ones', () => {
  const read = (text: string) => readThemeColor(text, 'none')
  // With eight digits the first two are the opacity: 80 is 128 of 255.
  expect(read('#80FF0000')).toBe(`rgb(255 0 0 / ${128 / 255})`)
  // Short texts are filled with zeros to six digits and then made opaque: `ff` becomes `0000ff`,
  // then `ff0000ff`, which is blue.
  expect([read('FF0000'), read('#ff0000'), read('ff')]).toEqual([
    'rgb(255 0 0 / 1)',
    'rgb(255 0 0 / 1)',
    'rgb(0 0 255 / 1)',
  ])
  // Nine digits are one more than allowed.
  expect([read('xyz'), read(''), read('red;'), read('123456789')]).toEqual(['none', 'none', 'none', 'none'])
})

test('the native desktop is used unless the theme is illustrated or the classic desktop is chosen', () => {
  // The empty colors fall back to the defaults, so only the key matters here.
  const wear = (styleKey: string) => themeStyleOf({ styleKey, primaryHex: '', secondaryHex: '' })
  expect(wear(' Rainy_Radio ')).toMatchObject({ key: 'rainy_radio', isDark: true })
  expect(usesNativeDesktop(wear(' Rainy_Radio '))).toBe(false)
  expect(usesNativeDesktop(wear('ocean_breeze'))).toBe(true)
  expect(themeStyleOf(undefined)).toMatchObject({ key: 'cloud_native', text: '#fff' })
  expect([usesNativeDesktop(themeStyleOf(undefined)), usesNativeDesktop(themeStyleOf(undefined, true))]).toEqual([
    true,
    false,
  ])
})
