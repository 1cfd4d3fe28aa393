import type { FrameNews, FrameOrder } from '@/shared/frames'

/**
 * Shows a page of another website in a nested frame, because the app's own policy doesn't allow other sites. Sent as
 * text, like `showAuthorPage`.
 */
export function visitPage() {
  const tell = (news: FrameNews) => parent.postMessage(news, '*')
  addEventListener('message', async ({ source, data }: MessageEvent<FrameOrder>) => {
    if (source !== parent || !data?.visit) return
    const { address, sandbox } = data.visit
    const frame = document.createElement('iframe')
    frame.setAttribute('sandbox', sandbox)
    Object.assign(frame, { title: document.title, referrerPolicy: 'no-referrer', src: address })
    frame.onload = () => tell({ loaded: true })
    document.body.replaceChildren(frame)
    // Frames don't report failed loading, so the address is requested a second time.
    await fetch(address, { mode: 'no-cors', method: 'HEAD', credentials: 'omit' }).catch(() =>
      tell({ unreachable: true }),
    )
  })
  tell({ ready: true })
}
