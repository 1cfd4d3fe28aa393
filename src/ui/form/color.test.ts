/*
 * Converts stored colors to HSV and back, and one to CSS. The rows cover red, green and blue as
 * the largest channel, a hue just below the full circle, and black and white, which have no hue.
 */
import { expect, test } from 'vitest'
import { argbToHsv, cssColor, hsvToArgb } from './color'

test.each([
  [0xff8c7bff, 247.7, 0.518, 1, 1],
  [0xffff0000, 0, 1, 1, 1],
  [0xff00ff80, 150.1, 1, 1, 1],
  [0xffff0080, 329.9, 1, 1, 1],
  [0x00000000, 0, 0, 0, 0],
  [0xccffffff, 0, 0, 1, 0.8],
])(
  'the color %i stays the same when it is converted to HSV and back',
  (color, hue, saturation, brightness, opacity) => {
    const hsv = argbToHsv(color)
    expect(hsv.hue).toBeCloseTo(hue, 0)
    expect(hsv.saturation).toBeCloseTo(saturation, 2)
    expect(hsv.brightness).toBeCloseTo(brightness, 2)
    expect(hsv.opacity).toBeCloseTo(opacity, 2)
    expect(hsvToArgb(hsv)).toBe(color)
  },
)

test('a stored color is converted to CSS', () => {
  expect(cssColor(0xff8c7bff)).toBe('rgb(140 123 255 / 1)')
})
