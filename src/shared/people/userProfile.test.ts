import { expect, test } from 'vitest'
import { runTestService } from '@/core/testKit'
import { parseUserProfile, userProfile } from './userProfile'

const kit = runTestService()

test('the profile comes with frame and counts, and goes with its user', async () => {
  await userProfile.refresh()
  expect(userProfile.state.get().value).toMatchObject({
    userId: '20001',
    userName: '晚风有信',
    frameKey: 'stardust_halo',
  })
  await kit.signIn('13800000006')
  expect(userProfile.state.get().value).toBeUndefined()
})

test('older names of the frame are read, and a profile of another form is refused', () => {
  expect(parseUserProfile({ avatar_kuang: 'moon', avatar_frame_key: null }).frameKey).toBe('moon')
  for (const broken of [null, [], { connection_count: '3' }, { user_name: 3 }])
    expect(() => parseUserProfile(broken)).toThrow('个人资料格式异常')
})
