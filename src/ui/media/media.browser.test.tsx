import { Activity } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import film from '#service/world/sampleMedia/lights.webm?url'
import { variantUrl } from '@/core/media/addresses'
import { CachedImageView } from './CachedImageView'
import { ChatBackground } from './ChatBackground'
import { LoopingBackgroundVideo } from './LoopingBackgroundVideo'

vi.mock('@/core/media/addresses', { spy: true })
afterEach(() => vi.resetAllMocks())

const picture = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8"/>')}`
const films = [`${location.origin}${film}?1`, `${location.origin}${film}?2`] as const

test('a missing thumbnail is replaced by the full picture, and a missing picture by the error view', async () => {
  vi.mocked(variantUrl).mockReturnValue('data:image/png,broken')
  const both = await render(<CachedImageView src={picture} variant="thumb" errorView="没有图片" alt="猫" />)
  await expect.element(both.getByAltText('猫')).toHaveAttribute('data-ready', 'true')
  expect(both.getByAltText('猫').element()).toHaveAttribute('src', picture)
  vi.mocked(variantUrl).mockReset()
  await both.rerender(<CachedImageView src="data:image/png,broken" errorView="没有图片" alt="猫" />)
  await expect.element(both.getByText('没有图片')).toBeVisible()
})

const videos = () => [...document.querySelectorAll('video')]
const isPlaying = () => videos().map((video) => !video.paused && video.currentTime > 0 && video.muted && video.loop)

test("the background video of a chat resumes in the same player, which is removed with the video's URL", async () => {
  const chat = (address: string, allowVideo: boolean) => (
    <div style={{ height: 200 }}>
      <ChatBackground imageUrl={picture} videoUrl={address} allowVideo={allowVideo} />
    </div>
  )
  // the first film is replaced while it is still loading
  const view = await render(chat(films[0], true))
  await view.rerender(chat(films[1], true))
  await vi.waitFor(() => expect(isPlaying()).toEqual([true]))
  const [player] = videos()
  await view.rerender(chat(films[1], false))
  expect([player?.paused, player?.dataset.shown]).toEqual([true, 'false'])
  await view.rerender(chat(films[1], true))
  await vi.waitFor(() => expect(isPlaying()).toEqual([true]))
  expect(videos()[0]).toBe(player)
  await view.rerender(chat(' ', true))
  expect(videos()).toEqual([])
})

test('a background video pauses while its page is covered or it is scrolled out of view', async () => {
  const page = (mode: 'visible' | 'hidden') => (
    <Activity mode={mode}>
      <div data-testid="scroller" style={{ height: 300, overflow: 'auto' }}>
        <div style={{ height: 200 }}>
          <LoopingBackgroundVideo coverUrl={picture} videoUrl={films[0]} />
        </div>
        <div style={{ height: 900 }} />
      </div>
    </Activity>
  )
  const view = await render(page('visible'))
  await vi.waitFor(() => expect(isPlaying()).toEqual([true]))
  await view.rerender(page('hidden'))
  expect(isPlaying()).toEqual([false])
  await view.rerender(page('visible'))
  await vi.waitFor(() => expect(isPlaying()).toEqual([true]))
  const scroller = view.getByTestId('scroller').element()
  // 30 % of it are left, then 40 %
  scroller.scrollTop = 140
  await vi.waitFor(() => expect(isPlaying()).toEqual([false]))
  scroller.scrollTop = 120
  await vi.waitFor(() => expect(isPlaying()).toEqual([true]))
})
