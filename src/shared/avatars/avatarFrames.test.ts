/*
 * Tests which frames count as having a still picture, and how animated pictures are learnt, stored
 * and found again. Two holders share one in-memory store, so the second one sees only what the
 * first has written, as after a restart.
 */
import { expect, test } from 'vitest'
import { createPrefs, memoryShelf } from '@/platform/prefs'
import { createAnimatedFrames } from './animatedFrames'
import { frameAssetPath, hasAvatarFrame } from './avatarFrames'

test('an avatar frame needs a shipped picture or a URL', () => {
  expect(frameAssetPath(' cat_paw_milk ')).toBe('assets/images/avatar_frames/cat-paw-milk.webp')
  expect(frameAssetPath('assets/images/own.webp')).toBe('assets/images/own.webp')
  expect(hasAvatarFrame('stardust_halo', ' ')).toBe(false)
  expect(hasAvatarFrame(undefined, 'https://media.example/frame.png')).toBe(true)
})

test('an animated frame seen in a profile is found by id and by URL, also after a restart', async () => {
  const prefs = createPrefs(memoryShelf())
  const KEY = 'avatar_frame.animated_urls.v1'
  // The spaces around `sea` are trimmed while restoring, and `none` is dropped because its value
  // is empty. The older `moon` must lose to the one learnt below.
  await prefs.write(KEY, JSON.stringify({ moon: 'old.webp', ' sea ': ' sea.webp ', none: '' }))
  const frames = createAnimatedFrames(prefs, (key) => (key === 'halo' ? 'halo.webp' : ''))
  await frames.learn('moon', 'https://media.example/moon.png', 'new.webp')
  expect(frames.resolve('moon', undefined)).toBe('new.webp')
  expect(frames.resolve('other', 'https://media.example/moon.png')).toBe('new.webp')
  expect(frames.resolve('halo', '')).toBe('halo.webp')
  expect(frames.resolve('none', '')).toBe('')

  const nextRun = createAnimatedFrames(prefs)
  // The first call only starts reading the store, so it finds nothing yet. The timeout lets that
  // reading finish.
  expect(nextRun.resolve('sea', '')).toBe('')
  await new Promise((resolve) => setTimeout(resolve))
  expect(nextRun.resolve('sea', '')).toBe('sea.webp')
  expect(nextRun.resolve('moon', '')).toBe('new.webp')
})
