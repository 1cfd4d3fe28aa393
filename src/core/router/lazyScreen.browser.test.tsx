import { Activity } from 'react'
import { expect, test } from 'vitest'
import { page as screen } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { lazyScreen } from './lazyScreen'

test('a screen whose code loads while its page is covered is shown when the page returns', async () => {
  let arrive = () => {}
  const code = new Promise<{ default: () => string }>((resolve) => {
    arrive = () => resolve({ default: () => '到了' })
  })
  const Screen = lazyScreen(() => code)
  const inside = <Screen />
  const pageWhile = (mode: 'hidden' | 'visible') => <Activity mode={mode}>{inside}</Activity>
  const view = await render(pageWhile('visible'))
  await view.rerender(pageWhile('hidden'))
  arrive()
  await Screen.ready()
  await view.rerender(pageWhile('visible'))
  await expect.element(screen.getByText('到了')).toBeVisible()
})
