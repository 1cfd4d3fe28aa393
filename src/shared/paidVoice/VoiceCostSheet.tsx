/*
 * Asks the user whether to pay for a line's speech and turns the tap into a boolean.
 * `askVoiceCost` opens the sheet and passes its `close` to the component as `onAnswer`, so one tap
 * both answers and closes. The texts and colors come from a look, which is built from the quote
 * unless the caller passes its own.
 */
import type { CSSProperties } from 'react'
import { accentStyle } from '@/ui/accent'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import type { VoiceQuote } from './api'
import styles from './VoiceCostSheet.module.css'

export interface VoiceCostLook {
  title: string
  /** The price and what it is for. */
  terms: string
  declineLabel: string
  acceptLabel: string
  accent: string
  /** The text color on the accent, if white isn't readable there. */
  onAccent?: string
}

/**
 * A quote of 48 characters and 12 energy gives the terms `48 字 · 12 能量` and the accept label `支付
 * 12 能量`.
 */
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

/** Shows the price. Returns true if the user accepts it. */
export async function askVoiceCost(quote: VoiceQuote, look = messengerLook(quote)): Promise<boolean> {
  const answer = await showAppSheet<boolean>(({ close }) => <VoiceCostSheet look={look} onAnswer={close} />, {
    barrier: 0.66,
    careful: true,
  })
  // Anything but an explicit true counts as a refusal, so a sheet that ends without an answer
  // can't start a payment.
  return answer === true
}
