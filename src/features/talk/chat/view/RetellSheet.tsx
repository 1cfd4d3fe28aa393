/*
 * Lets the newest reply be exchanged for another wording, which is picked from generated
 * candidates or typed by hand. The candidates, their status and the text live in holders of the
 * chat controller, and the sheet itself only remembers whether a replacement is being sent. The
 * input is bound to retellText, so the text to be sent can be edited until the last moment. The
 * sheet closes once applyRetell reports success.
 */
import { useState } from 'react'
import { useHolder } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { readCardText } from '@/shared/messageText/cardText'
import { TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import type { ChatController, RetellCandidates } from '../chatState'
import { longReply } from '../replyOptions'
import { EnergyCostBadge } from './EnergyCostBadge'
import styles from './RetellSheet.module.css'

function RetellSheet({ chat, onDone }: { chat: ChatController; onDone: () => void }) {
  const retelling = useHolder(chat.retelling)
  const isLong = useHolder(longReply)
  const text = useHolder(chat.retellText)
  const [sending, setSending] = useState(false)
  // Serves the first request, the retry after an error and the button in the header, which only
  // exists once there are candidates.
  const load = () => {
    haptic('selection')
    void chat.loadRetellCandidates()
  }
  const apply = async () => {
    // Disables the send button, so a second tap can't apply the text twice. After a success it
    // stays set until the sheet is gone; it is reset only when applyRetell returns a falsy value,
    // so that the user can try again.
    setSending(true)
    if (await chat.applyRetell(text)) onDone()
    else setSending(false)
  }
  return (
    <AppBottomSheet padding="0" testId="retell-sheet">
      <header className={styles.header}>
        <h2>
          <Icon name="refresh" size={18} color="var(--accent)" />
          重新生成回复
        </h2>
        {retelling.candidates.length > 0 && (
          <button type="button" className={styles.again} onClick={load}>
            <Icon name="refresh" size={12} />
            重新生成
          </button>
        )}
      </header>
      <div className={styles.cost}>
        <EnergyCostBadge label="重说" accent="var(--accent)" isLong={isLong} />
      </div>
      <div className={styles.choices}>
        <Candidates retelling={retelling} onLoad={load} onChoose={chat.chooseRetelling} />
      </div>
      <footer className={styles.footer}>
        <TextInput
          value={text}
          onChange={chat.retellText.set}
          hint="选择或编辑回复内容…"
          label="回复内容"
          maxLines={4}
          className={styles.field}
          testId="retell-input"
        />
        <button
          type="button"
          className={styles.send}
          aria-label="替换回复"
          disabled={!text.trim() || sending}
          data-testid="retell-send"
          onClick={() => void apply()}
        >
          {sending ? <Spinner size={17} color="currentColor" /> : <Icon name="send" size={18} />}
        </button>
      </footer>
    </AppBottomSheet>
  )
}

interface CandidatesProps {
  retelling: RetellCandidates
  onLoad: () => void
  onChoose: (candidate: string) => void
}

/**
 * The status is checked before the list. Candidates that are still in the state are therefore
 * hidden while new ones load or after loading has failed, and the invitation to generate some
 * appears only if neither is the case.
 */
function Candidates({ retelling: { candidates, status }, onLoad, onChoose }: CandidatesProps) {
  if (status === 'loading')
    return (
      <div className={styles.state}>
        <Spinner size={28} />
        正在生成回复…
      </div>
    )
  if (status === 'error')
    return (
      <div className={styles.state} role="alert">
        <Icon name="error_outline" size={30} color="var(--error)" />
        生成失败，请重试
        <button type="button" className={styles.retry} onClick={onLoad}>
          重试
        </button>
      </div>
    )
  if (candidates.length === 0)
    return (
      <div className={styles.state}>
        <Icon name="auto_awesome" size={38} color="color-mix(in srgb, var(--accent) 45%, transparent)" />
        点击下方按钮生成替代回复
        <button type="button" className={styles.first} onClick={onLoad}>
          <Icon name="auto_awesome" size={15} />
          生成重说回复
        </button>
      </div>
    )
  // onChoose gets the text as readCardText returned it, which is also what the row shows, not the
  // raw candidate. Each row's animation lasts 70 ms longer than the one above, so the first three
  // take 280, 350 and 420 ms and settle one after another.
  return (
    <ol className={styles.list}>
      {candidates.map(readCardText).map((candidate, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two wordings may be the same, and their order never changes
        <li key={place}>
          <button
            type="button"
            className={styles.candidate}
            style={{ animationDuration: `${place * 70 + 280}ms` }}
            onClick={() => onChoose(candidate)}
          >
            <span className={styles.number}>{place + 1}</span>
            <span className={styles.words}>{candidate}</span>
            <Icon name="arrow_forward" size={14} color="var(--text-dim)" />
          </button>
        </li>
      ))}
    </ol>
  )
}

/** Lets the user replace the newest reply by another wording. */
export async function openRetellSheet(chat: ChatController): Promise<void> {
  // The controller can refuse, and then no sheet appears and the promise resolves at once.
  // Otherwise it resolves when the sheet closes.
  if (!chat.openRetelling()) return
  await showAppSheet(({ close }) => <RetellSheet chat={chat} onDone={() => close()} />, {
    heightShare: 0.72,
    careful: true,
  })
}
