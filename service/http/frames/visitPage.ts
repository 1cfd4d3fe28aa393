import type { FrameNews, FrameOrder } from '@/shared/frames'

/**
 * Shows a page of another site. It stands between that and the app, whose own policy lets no other site in. Sent as
 * text, as the script of the other frames is.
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
    // A frame tells nobody that its page could not be fetched, so the same address is asked a second time.
    await fetch(address, { mode: 'no-cors', method: 'HEAD', credentials: 'omit' }).catch(() =>
      tell({ unreachable: true }),
    )
  })
  tell({ ready: true })
}
