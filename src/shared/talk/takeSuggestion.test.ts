import { expect, test } from 'vitest'
import { stateHolder } from '@/core/holders'
import { snackSlot } from '@/ui/feedback/slots'
import { takeSuggestion } from './takeSuggestion'

test('text that a suggestion has replaced can be put back, also after the user has tried another suggestion', () => {
  const field = stateHolder('我写的')
  const take = (text: string) => takeSuggestion({ onClose: () => () => {} }, field, ['门开着。', '灯也开着。'], text)
  take('门开着。')
  take('灯也开着。')
  snackSlot.get()?.action?.onTap()
  expect(field.get()).toBe('我写的')

  take('门开着。')
  field.set('门开着。进来吧')
  snackSlot.get()?.action?.onTap()
  expect(field.get()).toBe('我写的\n门开着。进来吧')
})
