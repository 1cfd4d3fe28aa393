/*
 * Checks the brightness measurement with small generated pictures, placed on a phone screen that
 * they cover.
 */
import { expect, test } from 'vitest'
import { measureTopBrightness } from './topBrightness'

/** A grey picture. `grey` returns the brightness of each pixel. */
function makePicture(width: number, height: number, grey: (x: number, y: number) => number, alpha = 255) {
  const data = new Uint8ClampedArray(width * height * 4)
  // Red, green and blue get the same value, followed by the opacity.
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) data.set([...Array(3).fill(grey(x, y)), alpha], (y * width + x) * 4)
  return { data, width, height }
}
const phone = { width: 400, height: 800 }

// The tall pictures are enlarged 12.5 times, so the strip of 24 pixels covers 1.92 rows, rounded
// up to the two white ones. The wide picture is enlarged 50 times, which leaves 8 of its 32
// columns visible, from 12 to 19.
test.each([
  ['a white picture', makePicture(32, 64, () => 255), 1],
  ['a black picture', makePicture(32, 64, () => 0), 0],
  ['a transparent picture, shown on black', makePicture(32, 64, () => 255, 0), 0],
  ['a picture that is white only in the measured strip', makePicture(32, 64, (_, y) => (y < 2 ? 255 : 0)), 1],
  ['a wide picture, of which only the middle is visible', makePicture(32, 16, (x) => (x >= 12 && x < 20 ? 255 : 0)), 1],
])('measures the brightness at the top of the screen: %s', (_, picture, brightness) => {
  expect(measureTopBrightness(picture, phone, 24)).toBeCloseTo(brightness, 5)
})

// Without this case the scale would be 0 and the visible size 0 / 0.
test('returns no brightness for a screen without a size', () => {
  expect(
    measureTopBrightness(
      makePicture(2, 2, () => 255),
      { width: 0, height: 0 },
      24,
    ),
  ).toBeUndefined()
})
