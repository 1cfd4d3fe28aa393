import { Activity } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { Age } from './Age'
import { formatMonthDay } from './times'

afterEach(() => void vi.useRealTimers())

test('an age is updated when its hidden list is shown again', async () => {
  const time = new Date()
  const words = { days: 7, date: formatMonthDay }
  const card = <Age time={time} words={words} />
  const list = (mode: 'visible' | 'hidden') => <Activity mode={mode}>{card}</Activity>
  const view = await render(list('visible'))
  await expect.element(view.getByText('刚刚')).toBeVisible()
  await view.rerender(list('hidden'))
  vi.setSystemTime(time.getTime() + 10 * 60_000)
  await view.rerender(list('visible'))
  await expect.element(view.getByText('10分钟前')).toBeVisible()
})
