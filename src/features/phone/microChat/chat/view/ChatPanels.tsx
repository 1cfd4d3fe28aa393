import { useEffect, useState } from 'react'
import { afterPaint } from '@/core/afterPaint'
import { useHolder } from '@/core/holders'
import type { MicroChat } from '../microChat'
import { RevealPanel } from './RevealPanel'
import { loadExtras, prepareExtras } from './withExtras'

/** The panels that open below the input. */
export function ChatPanels({ chat }: { chat: MicroChat }) {
  const panel = useHolder(chat.panel)
  const [extras, setExtras] = useState<Awaited<ReturnType<typeof loadExtras>>>()
  // load the panels' code only after the first messages are visible, so that these appear sooner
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
