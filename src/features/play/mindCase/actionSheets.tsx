/*
 * Offers the sheets in which the user acts on another player: asking a question in public or in
 * secret, listening to a memory, and voting. Each exported function opens a game sheet and returns
 * a promise for the choice, or undefined if none was made. Nothing is sent to the server here; the
 * caller acts on the result. The question sheet has its own form with a saved draft, while memory
 * and vote share one list for choosing a seat.
 */
import { type ReactNode, useState } from 'react'
import { usePage } from '@/core/router'
import { haptic } from '@/platform/phone'
import { takeSuggestion } from '@/shared/talk/takeSuggestion'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { useUnsavedText } from '@/shared/useUnsavedText'
import { ActionButton } from '@/ui/buttons'
import { TextInput } from '@/ui/form/TextInput'
import { Icon, type IconName } from '@/ui/Icon'
import { graphemes } from '@/ui/text/graphemes'
import { showGameSheet } from '../games'
import styles from './actionSheets.module.css'
import { CaseAvatar, CORAL, CYAN, suspicionColor, VIOLET } from './caseLook'
import { questionPlace } from './caseWords'
import type { MindCaseParticipant, MindCaseSession } from './mindCase'

/**
 * What the question sheet hands back when the user sends; a closed sheet without a question gives
 * undefined instead.
 */
interface Question {
  readonly targetId: string
  /**
   * Trimmed, and not empty, because the send button has no handler for blank text.
   */
  readonly text: string
}

/**
 * Holds all that differs between a public and a secret question, so the sheet itself has a single
 * layout and no further branches on the mode.
 */
interface Manner {
  /**
   * Read by askInCase for the sheet as a whole; the other fields are used inside the sheet.
   */
  readonly accent: string
  readonly icon: IconName
  readonly title: string
  readonly line: string
  /**
   * Placeholder of the text field, unlike line, which stands under the title.
   */
  readonly hint: string
  readonly sendLabel: string
  /**
   * Each text is also the React key of its button, so the texts must be unique within one manner.
   */
  readonly quick: readonly string[]
}

/**
 * Used when isSecret is true. It changes wording and colour only; whether a question really stays
 * secret depends on what the caller does with the result.
 */
const WHISPER: Manner = {
  accent: VIOLET,
  icon: 'lock',
  title: '秘密交谈',
  line: '只有你和对方能看见这段交谈',
  hint: '说一句只想让对方听见的话…',
  sendLabel: '送出密语',
  quick: ['你现在最怀疑谁？', '你是不是还有细节没说？', '如果我相信你，你会告诉我什么？'],
}

const INTERROGATION: Manner = {
  accent: CYAN,
  icon: 'record_voice_over',
  title: '公开质询',
  line: '问题与回答会成为所有人的公开证词',
  hint: '把你真正困惑的地方问出来…',
  sendLabel: '当面追问',
  quick: ['你为什么这么确定这个时间？', '谁能证明你当时的位置？', '你刚才回避了哪个细节？'],
}

/**
 * Serves as the limit of the text field and as the right side of the counter. The counter counts
 * graphemes, so an emoji made of several code units adds 1.
 */
const LONGEST_QUESTION = 180
/**
 * Limits questions and memory echoes to agents. Voting doesn't use it and leaves out just the
 * user's own seat.
 */
const agentsOf = ({ participants }: MindCaseSession) => participants.filter(({ isAgent }) => isAgent)

interface QuestionSheetProps {
  session: MindCaseSession
  /**
   * Selects the manner and also goes into the place of the draft, so it affects which saved text
   * the sheet opens with.
   */
  isSecret: boolean
  close: (question: Question) => void
}

/**
 * The target lives in component state and is gone when the sheet closes, whereas the text goes
 * through the store of unsaved texts. The send button gets its handler only when a target is
 * chosen and the text has more than spaces.
 */
function TargetQuestionSheet({ session, isSecret, close }: QuestionSheetProps) {
  const { icon, title, line, hint, sendLabel, quick } = isSecret ? WHISPER : INTERROGATION
  const [targetId, setTargetId] = useState<string>()
  // Computed once per render and shared by the hook and by take. Both must use the same place, or
  // a suggestion would be based on a different draft from the one in the field.
  const place = questionPlace(session.id, isSecret)
  const [text, write] = useUnsavedText(place)
  const page = usePage()
  // Puts a quick question into the field through takeSuggestion; it doesn't send it. The getter
  // reads the store when it is called and not the text of this render, with an empty string if
  // nothing is saved.
  const take = (question: string) =>
    takeSuggestion(page, { get: () => unsavedTexts.read(place) ?? '', set: write }, quick, question)
  // The check of targetId also narrows its type from possibly undefined to string. Trimming
  // happens only here, so the user can type spaces freely: " 谁? " is sent as "谁?".
  const send = () => targetId && close({ targetId, text: text.trim() })
  return (
    <>
      <div className={styles.body}>
        <header className={styles.head}>
          <h2>
            <Icon name={icon} size={20} />
            {title}
          </h2>
          <p className={styles.roomy}>{line}</p>
        </header>
        <h3>选择对象</h3>
        <ul className={styles.strip}>
          {agentsOf(session).map((seat) => (
            <li key={seat.id}>
              <button
                type="button"
                aria-pressed={seat.id === targetId}
                data-testid="case-target"
                onClick={() => setTargetId(seat.id)}
              >
                <CaseAvatar seat={seat} size={38} />
                <span>{seat.name}</span>
              </button>
            </li>
          ))}
        </ul>
        <div className={styles.roomy}>
          <h3>快速问题</h3>
          <div className={styles.quick}>
            {quick.map((question) => (
              <button key={question} type="button" onClick={() => take(question)}>
                {question}
              </button>
            ))}
          </div>
        </div>
        <div className={styles.field}>
          <TextInput
            value={text}
            onChange={write}
            hint={hint}
            label={title}
            maxLength={LONGEST_QUESTION}
            minLines={3}
            maxLines={5}
            testId="case-question"
          />
          <span className={styles.count}>
            {graphemes(text).length}/{LONGEST_QUESTION}
          </span>
        </div>
      </div>
      <ActionButton
        label={sendLabel}
        className={styles.send}
        testId="case-ask"
        onTap={targetId && text.trim() ? send : undefined}
      >
        <Icon name={icon} size={18} />
        {sendLabel}
      </ActionButton>
    </>
  )
}

/** Lets the user choose a player and write a question. Everyone can read it, unless it is secret. */
export const askInCase = (session: MindCaseSession, isSecret: boolean): Promise<Question | undefined> =>
  showGameSheet<Question>(({ close }) => <TargetQuestionSheet session={session} isSecret={isSecret} close={close} />, {
    accent: (isSecret ? WHISPER : INTERROGATION).accent,
    heightShare: 0.98,
  })

/**
 * Lets one list serve two purposes: the caller decides who may be chosen, what stands above the
 * list and what the button says.
 */
interface SeatChoiceProps {
  /**
   * Shown in the given order and without further filtering, so callers must remove seats that
   * can't be chosen.
   */
  seats: readonly MindCaseParticipant[]
  head: ReactNode
  sendLabel: string
  /** two players in each row, with how suspicious they are */
  asGrid?: boolean
  /**
   * Receives the id of the chosen seat when the button is tapped, not when a seat is tapped.
   */
  close: (seatId: string) => void
}

/**
 * Choosing takes two steps, a tap on a seat and a tap on the button, so a wrong tap can be
 * corrected before it counts. The grid shows each seat's suspicion score in its colour, where the
 * rows show a radio mark instead.
 */
function SeatChoice({ seats, head, sendLabel, asGrid, close }: SeatChoiceProps) {
  // Undefined until the first tap, and for that long the button has no handler.
  const [chosenId, setChosenId] = useState<string>()
  return (
    <>
      <div className={styles.body}>
        <header className={`${styles.head} ${styles.centred}`}>{head}</header>
        <ul className={asGrid ? styles.grid : styles.rows}>
          {seats.map((seat) => (
            <li key={seat.id}>
              <button
                type="button"
                aria-pressed={seat.id === chosenId}
                data-testid="case-target"
                onClick={() => {
                  // Runs on each tap, even on the seat already chosen. A second tap doesn't clear
                  // the choice; it can only move to another seat.
                  haptic('selection')
                  setChosenId(seat.id)
                }}
              >
                <CaseAvatar seat={seat} size={asGrid ? 46 : 38} />
                <strong>{seat.name}</strong>
                {asGrid ? (
                  <span style={{ color: suspicionColor(seat.suspicionScore) }}>现场焦点 {seat.suspicionScore}</span>
                ) : (
                  <Icon name={seat.id === chosenId ? 'radio_button_checked' : 'radio_button_unchecked'} size={20} />
                )}
              </button>
            </li>
          ))}
        </ul>
      </div>
      <ActionButton
        label={sendLabel}
        className={styles.send}
        testId="case-choose"
        onTap={chosenId ? () => close(chosenId) : undefined}
      >
        {sendLabel}
      </ActionButton>
    </>
  )
}

/** Lets the user choose whose memory to listen to. */
export const chooseEcho = (session: MindCaseSession): Promise<string | undefined> =>
  showGameSheet<string>(
    ({ close }) => (
      <SeatChoice
        seats={agentsOf(session)}
        head={
          <>
            <h2>捕捉一段记忆回声</h2>
            <p>每局仅一次，只提供观察方向，不会直接揭晓身份。</p>
          </>
        }
        sendLabel="读取回声"
        close={close}
      />
    ),
    { accent: CYAN, heightShare: 0.8 },
  )

/** Lets the user vote for the player whose memory is the wrong one. */
export const chooseVote = (session: MindCaseSession): Promise<string | undefined> =>
  showGameSheet<string>(
    ({ close }) => (
      <SeatChoice
        asGrid
        seats={session.participants.filter(({ isSelf }) => !isSelf)}
        head={
          <>
            <Icon name="how_to_vote" size={30} />
            <h2>锁定最终答案</h2>
            <p>没有中途淘汰。现在所有人的票将同时封存，再逐席揭晓。</p>
          </>
        }
        sendLabel="封存这一票"
        close={close}
      />
    ),
    { accent: CORAL, heightShare: 0.88 },
  )
