import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { type AsyncHolder, asyncHolder, useLoaded } from './holders'

function Page({ holder }: { holder: AsyncHolder<string> }) {
  const { value, error } = useLoaded(holder)
  if (value) return <p>{value}</p>
  return error ? (
    <button type="button" onClick={() => void holder.refresh()}>
      again
    </button>
  ) : (
    <p>loading</p>
  )
}

test('a page shows that it is loading again when the user retries after an error', async () => {
  let answer = (_: string | Error) => {}
  const load = () =>
    new Promise<string>((resolve, reject) => {
      answer = (outcome) => (typeof outcome === 'string' ? resolve(outcome) : reject(outcome))
    })
  await render(<Page holder={asyncHolder(load)} />)
  await expect.element(page.getByText('loading')).toBeInTheDocument()
  answer(new Error('no'))
  await page.getByText('again').click()
  await expect.element(page.getByText('loading')).toBeInTheDocument()
  answer('here')
  await expect.element(page.getByText('here')).toBeInTheDocument()
})
