import { useEffect, useState } from 'react'
import { afterPaint } from '@/core/afterPaint'
import { useHolder } from '@/core/holders'
import type { MicroChat } from '../microChat'
import { RevealPanel } from './RevealPanel'
import { loadExtras, prepareExtras } from './withExtras'

/** What slides out under the input. */
export function ChatPanels({ chat }: { chat: MicroChat }) {
  const panel = useHolder(chat.panel)
  const [extras, setExtras] = useState<Awaited<ReturnType<typeof loadExtras>>>()
  // these panels come with the first messages, which are seen sooner without more code
  useEffect(() => afterPaint(prepareExtras), [])
  useEffect(() => {
    if (panel && !extras) void loadExtras().then(setExtras)
  }, [panel, extras])
  if (!extras) return null
  const { StickerPanel, MorePanel } = extras
  return (
    <>
      <RevealPanel visible={panel === 'stickers'}>
        <StickerPanel onSend={chat.sendSticker} />
      </RevealPanel>
      <RevealPanel visible={panel === 'more'}>
        <MorePanel chat={chat} />
      </RevealPanel>
    </>
  )
}
