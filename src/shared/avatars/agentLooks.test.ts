import { expect, test } from 'vitest'
import { CONVERSATION_LOOKS, lookOf, MANAGED_LOOKS, MEMBER_LOOKS, MESSENGER_LOOKS } from './agentLooks'

test('a name always has the same look, by the sum of its UTF-16 units', () => {
  // 陈川 is 38472 + 24029, and the halves of the emoji are 55356 + 57113
  expect(lookOf('陈川', MESSENGER_LOOKS).icon).toBe('auto_stories')
  expect(lookOf('🌙', MEMBER_LOOKS).color).toBe('#4f8cff')
  expect(lookOf('', CONVERSATION_LOOKS).color).toBe('#ff8a65')
  expect(MANAGED_LOOKS[6]).toEqual({ color: '#f59e0b', icon: 'smart_toy' })
})
