/*
 * Checks that conversion to HSV and back returns the identical number, including for transparent
 * black and a partly transparent white. The HSV parts are compared loosely, the hue to within half
 * a degree, but the final number exactly.
 */
import { expect, test } from 'vitest'
import { argbToHsv, cssColour, hsvToArgb } from './colour'

test.each([
  [0xff8c7bff, 247.7, 0.518, 1, 1],
  [0xffff0000, 0, 1, 1, 1],
  [0xff00ff80, 150.1, 1, 1, 1],
  [0xffff0080, 329.9, 1, 1, 1],
  [0x00000000, 0, 0, 0, 0],
  [0xccffffff, 0, 0, 1, 0.8],
])(
  'the colour %i keeps its bytes on the way through hue and brightness',
  (colour, hue, saturation, brightness, opacity) => {
    const hsv = argbToHsv(colour)
    expect(hsv.hue).toBeCloseTo(hue, 0)
    expect(hsv.saturation).toBeCloseTo(saturation, 2)
    expect(hsv.brightness).toBeCloseTo(brightness, 2)
    expect(hsv.opacity).toBeCloseTo(opacity, 2)
    expect(hsvToArgb(hsv)).toBe(colour)
  },
)

test('a stored colour can be drawn', () => {
  expect(cssColour(0xff8c7bff)).toBe('rgb(140 123 255 / 1)')
})
