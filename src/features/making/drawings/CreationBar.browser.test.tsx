import '@/ui/base.css'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { stateHolder } from '@/core/holders'
import { guardTaps } from '@/core/router/guardTaps'
import { middleOf, tap } from '@/core/testTaps'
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
  const stop = guardTaps(() => false)
  await render(<DrawnPicture onGenerate={generate} />)
  const again = page.getByTestId('regenerate_image_button')
  const place = middleOf(again.element())
  // the buttons ignore taps at first
  await new Promise((resolve) => setTimeout(resolve, 650))
  tap(place)
  await new Promise((resolve) => setTimeout(resolve, 350))
  tap(place)
  expect(generate).not.toHaveBeenCalled()
  await page.getByTestId('generate_image_button').click()
  expect(generate).toHaveBeenCalledOnce()
  stop()
})
