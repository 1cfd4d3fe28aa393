import type { CSSProperties } from 'react'
import { useHolder } from '@/core/holders'
import { isRomanceActive } from '@/shared/microChat/records/romance'
import { sendPhoneAgentReport } from '@/shared/report/api'
import { showReportSheet } from '@/shared/report/ReportSheet'
import type { SubmitReport } from '@/shared/report/report'
import { showToast } from '@/ui/feedback'
import { Icon, type IconName } from '@/ui/Icon'
import type { MicroChat } from '../microChat'
import styles from './MorePanel.module.css'

interface Tile {
  readonly label: string
  readonly icon: IconName
  readonly color: string
  readonly open: () => unknown
}

/** What can be done in a chat besides writing. */
export function MorePanel({ chat }: { chat: MicroChat }) {
  const { agentId, openAside } = chat
  const { agentName, agentAvatar, romance } = useHolder(chat.header)
  const agent = { model_id: agentId, model_name: agentName, avatar_url: agentAvatar }
  const tiles: (Tile | false)[] = [
    { label: '查岗', icon: 'pin_drop', color: '#32a982', open: () => openAside('/dezIVCheckIn', agent) },
    { label: '应用锁', icon: 'lock_outlined', color: '#8b7cf6', open: () => openAside('/simPhoneSettings') },
    {
      label: '举报',
      icon: 'outlined_flag',
      color: '#ff6b72',
      open: async () => {
        const submit: SubmitReport = (reasonCode, description) =>
          sendPhoneAgentReport(agentId, { reasonCode, description })
        if (await showReportSheet(`举报 ${agentName}`, submit)) showToast('举报已提交，我们会尽快处理')
      },
    },
    isRomanceActive(romance) && {
      label: '情侣空间',
      icon: 'favorite',
      color: '#ff5d8f',
      open: () => chat.openRomance(),
    },
  ]
  return (
    <div className={styles.panel}>
      {tiles.map(
        (tile) =>
          tile && (
            <button
              key={tile.label}
              type="button"
              className={styles.tile}
              style={{ '--tone': tile.color } as CSSProperties}
              onClick={() => {
                chat.closePanels()
                void tile.open()
              }}
            >
              <span className={styles.icon}>
                <Icon name={tile.icon} size={25} />
              </span>
              {tile.label}
            </button>
          ),
      )}
    </div>
  )
}
