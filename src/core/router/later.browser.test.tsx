import { Activity } from 'react'
import { expect, test } from 'vitest'
import { page as screen } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { later } from './later'

test('a screen whose code arrives while its page is covered is there when the page returns', async () => {
  let arrive = () => {}
  const code = new Promise<{ default: () => string }>((resolve) => {
    arrive = () => resolve({ default: () => '到了' })
  })
  const Screen = later(() => code)
  const inside = <Screen />
  const Page = ({ isCovered }: { isCovered: boolean }) => (
    <Activity mode={isCovered ? 'hidden' : 'visible'}>{inside}</Activity>
  )
  const view = await render(<Page isCovered={false} />)
  await view.rerender(<Page isCovered />)
  arrive()
  await Screen.ready()
  await view.rerender(<Page isCovered={false} />)
  await expect.element(screen.getByText('到了')).toBeVisible()
})
