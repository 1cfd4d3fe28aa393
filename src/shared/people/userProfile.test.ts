/*
 * Checks that the user's own profile is loaded and then dropped at a change of user, and how
 * `parseUserProfile` treats missing or invalid fields.
 */
import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { parseUserProfile, userProfile } from './userProfile'

const kit = runTestService()

test('the profile is loaded with its avatar frame, and is not shown to the next user', async () => {
  await userProfile.refresh()
  expect(userProfile.state.get().value).toMatchObject({
    userId: '20001',
    userName: '晚风有信',
    frameKey: 'stardust_halo',
  })
  await kit.signIn('13800000006')
  expect(userProfile.state.get().value).toBeUndefined()
})

test('invalid fields of a profile are replaced by other fields or defaults', () => {
  expect(parseUserProfile({ avatar_kuang: 'moon', avatar_frame_key: null }).frameKey).toBe('moon')
  // A blank name and the text 'null' count as missing, so the next key in the list is used.
  expect(parseUserProfile({ user_name: ' ', nickname: '晚风', avatar_url: 'null', head_url: 'a.jpg' })).toMatchObject({
    userName: '晚风',
    avatarUrl: 'a.jpg',
  })
  // Digits in a text are read as a count, while other text gives 0.
  expect(parseUserProfile({ connection_count: '3', fan_count: '很多', user_name: 3, avatar_url: null })).toMatchObject({
    connectionCount: 3,
    fanCount: 0,
    userName: '3',
    avatarUrl: '',
  })
})
