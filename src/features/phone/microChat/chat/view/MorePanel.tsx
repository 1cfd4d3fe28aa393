/*
 * Shows the grid of actions next to the input, such as sending a picture, giving a gift or
 * reporting the agent. Each render builds the tiles anew from the chat's header and its busy
 * state, so labels, icons and disabled tiles follow the current state. A tap closes the panels and
 * then starts the tile's action, whose result isn't awaited.
 */
import type { CSSProperties } from 'react'
import { useHolder } from '@/core/holders'
import { openAppLockPage } from '@/features/phone/appLock'
import { isRomanceActive } from '@/shared/microChat/records/romance'
import { sendPhoneAgentReport } from '@/shared/report/api'
import { showReportSheet } from '@/shared/report/ReportSheet'
import type { SubmitReport } from '@/shared/report/report'
import { showToast } from '@/ui/feedback'
import { Icon, type IconName } from '@/ui/Icon'
import { giveGift, proposeRomance } from '../deeds'
import type { MicroChat } from '../microChat'
import { sendPicture } from '../pictures'
import { startTransfer } from '../transfers'
import styles from './MorePanel.module.css'

interface Tile {
  readonly label: string
  readonly icon: IconName
  readonly color: string
  /**
   * Typed as `unknown` because some actions return promises and the click handler discards the
   * result. An action has to report its own failures.
   */
  readonly open: () => unknown
  /** Disabled while the agent is replying. */
  readonly waits?: boolean
}

/** What can be done in a chat besides writing. */
export function MorePanel({ chat }: { chat: MicroChat }) {
  const { agentId, openAside } = chat
  const { agentName, agentAvatar, romance } = useHolder(chat.header)
  // Parameters shared by the check-in and pet pages.
  const agent = { model_id: agentId, model_name: agentName, avatar_url: agentAvatar }
  const isBusy = useHolder(chat.conversation.state, (conversation) => conversation.isBusy)
  // Turns the last but one tile from a proposal into the entrance to the couple's space.
  const isCouple = isRomanceActive(romance)
  const tiles: Tile[] = [
    { label: '图片', icon: 'image', color: '#5c8ff7', waits: isBusy, open: () => sendPicture(chat) },
    { label: '转账', icon: 'swap_horiz', color: '#f3ae49', waits: isBusy, open: () => startTransfer(chat) },
    { label: '送礼物', icon: 'card_giftcard', color: '#ff6f9f', waits: isBusy, open: () => giveGift(chat) },
    { label: '查岗', icon: 'pin_drop', color: '#32a982', waits: isBusy, open: () => openAside('/dezIVCheckIn', agent) },
    { label: '应用锁', icon: 'lock_outlined', color: '#8b7cf6', open: openAppLockPage },
    {
      label: '举报',
      icon: 'outlined_flag',
      color: '#ff6b72',
      open: async () => {
        // Handed to the report sheet, which supplies the reason and the description. The agent's
        // id is already bound in, so the sheet needs to know nothing about agents.
        const submit: SubmitReport = (reasonCode, description) =>
          sendPhoneAgentReport(agentId, { reasonCode, description })
        // The thanks appear only if the sheet ends with a truthy result; otherwise the tile ends
        // silently.
        if (await showReportSheet(`举报 ${agentName}`, `phone-agent ${agentId}`, submit))
          showToast('举报已提交，我们会尽快处理')
      },
    },
    {
      label: isCouple ? '情侣空间' : '缔结关系',
      icon: isCouple ? 'favorite' : 'favorite_border',
      color: '#ff5d8f',
      waits: isBusy && !isCouple,
      // Only a proposal has to wait for the agent. With a busy chat and an active romance, `waits`
      // is `true && !true`, so the space can still be opened; without a romance it is `true &&
      // !false`, and the tile is disabled.
      open: () => (isCouple ? chat.openRomance() : proposeRomance(chat)),
    },
    { label: '共同养宠', icon: 'pets', color: '#2daa9b', open: () => openAside('/dezIVPet', agent) },
  ]
  // Labels serve as keys and must differ from each other. When the romance tile changes its label,
  // React replaces that button.
  return (
    <div className={styles.panel}>
      {tiles.map((tile) => (
        <button
          key={tile.label}
          type="button"
          className={styles.tile}
          disabled={tile.waits}
          style={{ '--tone': tile.color } as CSSProperties}
          onClick={() => {
            // Closing comes first, so that the panel is already on its way out when a sheet or
            // page opens.
            chat.closePanels()
            void tile.open()
          }}
        >
          <span className={styles.icon}>
            <Icon name={tile.icon} size={25} />
          </span>
          {tile.label}
        </button>
      ))}
    </div>
  )
}
