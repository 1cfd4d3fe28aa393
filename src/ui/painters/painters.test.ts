/*
 * Checks the random particle builders and the fade around an excluded box as plain calculations,
 * without a canvas. Seeds make the generated values repeatable from run to run.
 */
import { expect, test } from 'vitest'
import { makeCoin } from './coins'
import { buildFireflyParticles, exclusionFade } from './fireflies'
import { seededRandom } from './seededRandom'

test('fireflies are generated once for each seed, and within their limits', () => {
  // `toBe` compares identity, so this needs the cache as well as the default arguments 26 and 7.
  expect(buildFireflyParticles(26, 7)).toBe(buildFireflyParticles())
  expect(buildFireflyParticles(22, 11)[0]).not.toEqual(buildFireflyParticles(22, 7)[0])
  for (const light of buildFireflyParticles(200, 3)) {
    expect(light.radius).toBeGreaterThanOrEqual(0.8)
    expect(light.radius).toBeLessThan(2.6)
    expect([1, 2, 3]).toContain(light.twinkleCycles)
  }
})

test('fireflies fade out near the area that stays clear', () => {
  const logo = { left: 100, top: 100, right: 180, bottom: 200 }
  expect(exclusionFade(120, 150, logo)).toBe(0)
  // The shorter side is 80, so the fade spans 20 pixels: 10 pixels beyond the right edge give 0.5.
  expect(exclusionFade(190, 150, logo)).toBe(0.5)
  expect(exclusionFade(200, 150, logo)).toBe(1)
  expect(exclusionFade(0, 0)).toBe(1)
})

test('coins fly upwards within a limited angle', () => {
  const random = seededRandom(1)
  for (let coin = 0; coin < 50; coin++) {
    const { dx, dy, size, delay } = makeCoin(random)
    expect(dy).toBeLessThan(0)
    expect(Math.abs(Math.atan2(dx, -dy))).toBeLessThanOrEqual(0.85)
    expect(Math.hypot(dx, dy)).toBeLessThan(320)
    expect(size).toBeGreaterThanOrEqual(7)
    expect(delay).toBeLessThan(0.16)
  }
})
