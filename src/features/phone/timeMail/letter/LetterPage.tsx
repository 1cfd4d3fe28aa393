/*
 * Shows one letter with its delivery status, its text and its reply, plus the one action that its
 * state allows. The state comes from the holder made by createOpenedLetter, which loads the letter
 * and runs the actions, so this component only draws what the holder reports and passes taps back
 * to it. A letter handed over by the previous page is drawn at once while a fresh one loads.
 */
import { useState } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { IconButton } from '@/ui/buttons'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { LoadErrorView } from '@/ui/states'
import { hasReplyStopped, isScheduled, type TimeMailLetter } from '../letter'
import { MailPage } from '../look/MailPage'
import look from '../look/mailLook.module.css'
import { TimeMailActionButton } from '../look/pieces'
import { TimeMailEnvelopeArt } from '../look/TimeMailEnvelopeArt'
import { TimeMailStamp } from '../look/TimeMailStamp'
import { askToWithdraw } from './askToWithdraw'
import styles from './LetterPage.module.css'
import { DeliveryStatusCard, LetterSheet } from './LetterSheet'
import { createOpenedLetter } from './openedLetter'
import { ReplySection } from './ReplySection'

interface LetterPageProps {
  letterId: string
  letter?: object
}

/**
 * Only the presence of the key `createTime` is checked. readTimeMailLetter sets that key even when
 * the time is undefined, so its letters pass. An object without the key is ignored, and the letter
 * is then loaded by its id alone.
 */
export default function LetterPage({ letterId, letter: known }: LetterPageProps) {
  // the route accepts any object
  const given = known && 'createTime' in known ? (known as TimeMailLetter) : undefined
  // The holder gets the page itself, because a withdrawal must not go on after the page has closed
  // while the question was open.
  const opened = usePageHolder((page) => createOpenedLetter(page, letterId, given))
  const { value: letter, loading, error, busy } = useHolder(opened.state)
  /** Removed after the animation, which would otherwise run again whenever the page is uncovered. */
  const [opening, setOpening] = useState<'at hand' | 'fetched' | undefined>(given ? 'at hand' : 'fetched')

  // A letter in hand wins over an error, so a failed reload adds a banner above the old text
  // instead of replacing it. Animation events bubble up from children, hence the comparison of
  // target and currentTarget: without it, the end of a child's animation would cut the opening
  // short. The key on the reply part makes React mount it afresh when the reply status changes.
  const draw = () => {
    if (letter)
      return (
        <div
          className={styles.letter}
          data-opening={opening}
          onAnimationEnd={(event) => event.target === event.currentTarget && setOpening(undefined)}
        >
          {Boolean(error) && <RefreshFailedBanner onRetry={() => void opened.reload()} />}
          <DeliveryStatusCard letter={letter} />
          <LetterSheet letter={letter} />
          <div key={letter.replyStatus} className={styles.replied}>
            <ReplySection letter={letter} />
          </div>
        </div>
      )
    // Reached only without a letter. While a retry is loading, the error is passed over and the
    // envelope below is shown again.
    if (!loading && error)
      return (
        <div className={look.alone}>
          <LoadErrorView
            icon="drafts"
            title={apiErrorTextOr(error, '这封信暂时无法打开')}
            color="var(--rose)"
            retryLabel="重新取信"
            onRetry={() => void opened.reload()}
          />
        </div>
      )
    return (
      <div className={styles.fetching} role="status" aria-label="正在取信">
        <TimeMailEnvelopeArt size={180} progress={1} opens />
      </div>
    )
  }
  // At most one footer appears, because the second condition excludes what the first accepts: a
  // letter that is both scheduled and has a stopped reply offers the retry, not the withdrawal.
  // Both buttons are busy during any command, whichever of the two started it.
  return (
    <MailPage testId="letter-page">
      <header className={styles.bar}>
        <IconButton icon="arrow_back_ios_new" size={20} label="返回邮局" onTap={() => void router.back()} />
        <div className={styles.title}>
          <h1>{letter?.subject ?? '正在取信'}</h1>
          {letter && <p>与 {letter.agentName} 的书信</p>}
        </div>
        {letter ? <TimeMailStamp code={letter.stampCode} size={36} /> : <span className={styles.noStamp} />}
      </header>
      <main className={look.body}>
        <ScrollArea className={styles.content} onRefresh={opened.reload}>
          {draw()}
        </ScrollArea>
      </main>
      {letter && hasReplyStopped(letter) && (
        <footer className={styles.actions}>
          <TimeMailActionButton
            icon="refresh"
            label="免费重新等待回信"
            busy={busy !== undefined}
            testId="wait-again"
            onTap={() => void opened.waitAgain()}
          />
        </footer>
      )}
      {letter && !hasReplyStopped(letter) && isScheduled(letter) && (
        <footer className={styles.actions}>
          <TimeMailActionButton
            icon="undo"
            label="撤回定时信"
            busy={busy !== undefined}
            testId="withdraw-letter"
            onTap={() => void opened.withdraw(askToWithdraw)}
          />
        </footer>
      )}
    </MailPage>
  )
}
