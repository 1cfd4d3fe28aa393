import { expect, test } from 'vitest'
import { fitWithin } from './encodePicture'

test('a picture is never enlarged, and is scaled down to the given size and to what a phone can draw', () => {
  const photo = { width: 8064, height: 6048 }
  expect(fitWithin({ width: 300, height: 400 }, { maxWidth: 900 })).toEqual({ width: 300, height: 400 })
  expect(fitWithin(photo, { maxWidth: 1200, maxHeight: 600 })).toEqual({ width: 800, height: 600 })
  expect(fitWithin(photo, {})).toEqual({ width: 4619, height: 3464 })
})
