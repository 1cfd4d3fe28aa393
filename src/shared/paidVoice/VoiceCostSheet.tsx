import type { CSSProperties } from 'react'
import { accentStyle } from '@/ui/accent'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import type { VoiceQuote } from './api'
import styles from './VoiceCostSheet.module.css'

export interface VoiceCostLook {
  title: string
  /** What is paid, and for what. */
  terms: string
  declineLabel: string
  acceptLabel: string
  accent: string
  /** On a light accent white can't be read. */
  onAccent?: string
}

const messengerLook = ({ billableCharacters, energyCost }: VoiceQuote): VoiceCostLook => ({
  title: '合成并播放语音',
  terms: `${billableCharacters} 字 · ${energyCost} 能量`,
  declineLabel: '取消',
  acceptLabel: `支付 ${energyCost} 能量`,
  accent: '#7c6cf0',
})

function VoiceCostSheet({ look, onAnswer }: { look: VoiceCostLook; onAnswer: (isAccepted: boolean) => void }) {
  const { title, terms, declineLabel, acceptLabel, accent, onAccent } = look
  return (
    <AppBottomSheet floating padding="8px 18px 18px" testId="voice-cost">
      <div className={styles.head} style={accentStyle(accent)}>
        <span className={styles.emblem}>
          <Icon name="graphic_eq" size={22} />
        </span>
        <div>
          <h2 className={styles.title}>{title}</h2>
          <p className={styles.terms}>{terms}</p>
        </div>
      </div>
      <div className={styles.buttons} style={onAccent ? ({ '--on-accent': onAccent } as CSSProperties) : undefined}>
        <SecondaryButton label={declineLabel} height={46} onTap={() => onAnswer(false)} />
        <PrimaryButton label={acceptLabel} height={46} glow={false} color={accent} onTap={() => onAnswer(true)} />
      </div>
    </AppBottomSheet>
  )
}

/** Shows what a voice costs. True only when the user pays for it. */
export async function askVoiceCost(quote: VoiceQuote, look = messengerLook(quote)): Promise<boolean> {
  const answer = await showAppSheet<boolean>(({ close }) => <VoiceCostSheet look={look} onAnswer={close} />, {
    barrier: 0.66,
    careful: true,
  })
  return answer === true
}
