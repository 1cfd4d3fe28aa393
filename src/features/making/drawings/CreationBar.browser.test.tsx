import '@/ui/base.css'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { stateHolder } from '@/core/holders'
import { CreationBar } from './CreationBar'
import type { ImageCreation } from './imageCreation'
import { readImageTask } from './imageTask'

const drawn = readImageTask({ id: '1', status: 'succeeded', imageUrl: '/a.jpg' })

function DrawnPicture({ onGenerate }: { onGenerate: () => void }) {
  const [task, setTask] = useState<typeof drawn | undefined>(drawn)
  const view = stateHolder({ error: undefined, isSaving: false, savedId: undefined })
  const creation = { view, startAnew: () => setTask(undefined) } as unknown as ImageCreation
  const others = { isPicking: false, isBusy: false, onOpenHistory: () => {} }
  return <CreationBar {...others} creation={creation} task={task} onGenerate={onGenerate} />
}

test('a slow double tap on "draw again" does not pay for the next picture', async () => {
  const generate = vi.fn()
  await render(<DrawnPicture onGenerate={generate} />)
  const again = page.getByTestId('regenerate_image_button')
  const { left, top } = again.element().getBoundingClientRect()
  await again.click()
  await new Promise((resolve) => setTimeout(resolve, 350))
  const hit = document.elementFromPoint(left + 20, top + 20)
  if (hit instanceof HTMLElement) hit.click()
  expect(generate).not.toHaveBeenCalled()
  await page.getByTestId('generate_image_button').click()
  expect(generate).toHaveBeenCalledOnce()
})
