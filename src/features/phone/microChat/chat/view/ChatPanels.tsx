import { useEffect, useState } from 'react'
import { useHolder } from '@/core/holders'
import type { MicroChat } from '../microChat'
import { RevealPanel } from './RevealPanel'
import { loadExtras } from './withExtras'

/** What slides out under the input. */
export function ChatPanels({ chat }: { chat: MicroChat }) {
  const panel = useHolder(chat.panel)
  const [extras, setExtras] = useState<Awaited<ReturnType<typeof loadExtras>>>()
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
