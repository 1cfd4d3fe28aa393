/*
 * Lets the user write a letter, choose its recipient, paper, stamp and delivery time, and send it.
 * A single desk holds the home data, the draft and the sending state. The components read them
 * with `useHolder` and change the draft through `desk.write`, which takes just the fields that
 * change, so no component keeps a copy of its own. `PostageBar` shows the cost of the current
 * draft and starts the sending.
 */
import { type ReactNode, useRef } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { IconButton, Tappable } from '@/ui/buttons'
import { closeKeyboardOnDrag } from '@/ui/form/closeKeyboardOnDrag'
import { Switch } from '@/ui/form/Switch'
import { type TextField, TextInput } from '@/ui/form/TextInput'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import { countGraphemes } from '@/ui/text/graphemes'
import { DELIVERIES, DELIVERY_CODES } from '../deliveries'
import { MailPage } from '../look/MailPage'
import look from '../look/mailLook.module.css'
import { TimeMailActionButton, ToneTile } from '../look/pieces'
import { LetterLines, TimeMailLetterPaper } from '../look/TimeMailLetterPaper'
import { letterCosts, postageSummaryText, type TimeMailHome } from '../postOffice'
import { DeliveryChoice, PaperChoice, RecipientChoice, StampChoice } from './choices'
import { DeskSection } from './DeskSection'
import { deskDialogs } from './deskDialogs'
import styles from './LetterWritingPage.module.css'
import { createWritingDesk, LONGEST_LETTER, LONGEST_TITLE, type WritingDesk } from './writingDesk'

/**
 * An object counts as home data as soon as it has `friends`. The other fields aren't checked, so
 * whoever opens this route with an object must pass a complete `TimeMailHome`.
 */
export default function LetterWritingPage({ home: given }: { home?: object }) {
  // the route accepts any object
  const known = given && 'friends' in given ? (given as TimeMailHome) : undefined
  // The dialogs are an argument of the desk, so its logic can also run with others in their place.
  const desk = usePageHolder((page) => createWritingDesk(page, known, deskDialogs))
  const { value: home, loading, error } = useHolder(desk.home.state)

  // The home data is checked before `loading` and `error`. While there is any, a refresh that is
  // running or has failed doesn't replace the fields in which the user is writing.
  const draw = () => {
    // Without friends there is nobody to choose as the recipient, so the sections give way to a
    // button that leads to new ones.
    if (home && home.friends.length === 0)
      return (
        <div className={look.alone}>
          <EmptyStateView
            icon="mark_email_unread"
            title="还没有可以收信的好友"
            message="先在澜汀微聊中与一位智能体建立连接"
          >
            <TimeMailActionButton
              icon="travel_explore"
              label="发现有趣的人"
              width={190}
              onTap={() => void findFriends(desk)}
            />
          </EmptyStateView>
        </div>
      )
    if (home) return <DeskSections desk={desk} home={home} />
    if (loading) return <LoadingView />
    // Reached when there is neither home data nor a load under way, as after a first load that
    // failed.
    return (
      <div className={look.alone}>
        <LoadErrorView
          icon="drafts"
          title={apiErrorTextOr(error, '写信台暂时无法打开')}
          color="var(--rose)"
          onRetry={() => void desk.home.refresh()}
        />
      </div>
    )
  }
  // The postage bar stands outside the scroll area, so it stays in view beside a long letter. It
  // needs the home data, because the prices come from there.
  return (
    <MailPage testId="writing-desk">
      <header className={styles.bar}>
        <IconButton icon="close" size={22} label="关闭写信页" onTap={() => void router.back()} />
        <h1>写一封信</h1>
      </header>
      <main className={look.body}>
        <ScrollArea className={styles.content} area={closeKeyboardOnDrag}>
          {draw()}
        </ScrollArea>
      </main>
      {home && <PostageBar desk={desk} home={home} />}
    </MailPage>
  )
}

/**
 * The order matters: the list is loaded again after the awaited `push`, since a request made
 * before the user has found a friend would return the same empty list.
 */
async function findFriends(desk: WritingDesk) {
  await router.push('/dezIVAgentDiscover')
  // Nobody waits for this promise. The result reaches the page through `desk.home.state`, which
  // `LetterWritingPage` watches.
  void desk.home.refresh()
}

/**
 * Watches the draft itself, so the sum follows each change of paper or stamp.
 */
function PostageBar({ desk, home }: { desk: WritingDesk; home: TimeMailHome }) {
  // The cost is calculated from the two codes at each draw and not stored in the draft, where it
  // could differ from the choice.
  const { paperCode, stampCode } = useHolder(desk.draft)
  const isSending = useHolder(desk.isSending)
  return (
    <footer className={styles.postage}>
      <p>{postageSummaryText(letterCosts(home, paperCode, stampCode))}</p>
      <TimeMailActionButton
        icon="send"
        label="封缄并寄出"
        width={178}
        busy={isSending}
        testId="seal-letter"
        onTap={() => void desk.send()}
      />
    </footer>
  )
}

/**
 * Forms the group for the `Choice` buttons, which have the role `radio`. The label names the group
 * for screen readers, as the visible title stands outside of it.
 */
const Row = ({ label, children }: { label: string; children: ReactNode }) => (
  <div className={styles.row} role="radiogroup" aria-label={label}>
    {children}
  </div>
)

/**
 * Which choice is selected is found by comparing its id or code with the draft, so a tap has to
 * change just one field to move the mark. Delivery times beyond the limit of the service are left
 * out: with a `maxScheduleDays` of 7, `WEEK` with its 7 days is still offered, but `MONTH` with 31
 * isn't.
 */
function DeskSections({ desk, home }: { desk: WritingDesk; home: TimeMailHome }) {
  const draft = useHolder(desk.draft)
  // Undefined if the draft names nobody from the list. The hint in the letter then uses a pronoun
  // instead of the name.
  const recipient = home.friends.find(({ id }) => id === draft.agentId)
  return (
    <>
      <DeskSection icon="person" title="收件人" hint="只展示已经建立连接的智能体好友">
        <Row label="收件人">
          {home.friends.map((friend) => (
            <RecipientChoice
              key={friend.id}
              friend={friend}
              isSelected={friend.id === draft.agentId}
              onTap={() => desk.write({ agentId: friend.id })}
            />
          ))}
        </Row>
      </DeskSection>
      <DeskSection icon="edit" title="写下这封信" hint="可以很长，也可以只留一句真正想说的话">
        <LetterFields desk={desk} name={recipient?.name ?? '他'} />
      </DeskSection>
      <DeskSection icon="description" title="信纸" hint="基础信纸免费，样式信纸首次购买后永久使用">
        <Row label="信纸">
          {home.papers.map((paper) => (
            <PaperChoice
              key={paper.code}
              paper={paper}
              isSelected={paper.code === draft.paperCode}
              onTap={() => desk.write({ paperCode: paper.code })}
            />
          ))}
        </Row>
      </DeskSection>
      <DeskSection icon="local_post_office" title="邮票" hint="基础邮票免费，付费邮票每次寄信单独计费">
        <Row label="邮票">
          {home.stamps.map((stamp) => (
            <StampChoice
              key={stamp.code}
              stamp={stamp}
              isSelected={stamp.code === draft.stampCode}
              onTap={() => desk.write({ stampCode: stamp.code })}
            />
          ))}
        </Row>
      </DeskSection>
      <DeskSection icon="schedule" title="投递时间" hint="定时信到点才会进入对方的信箱">
        <Row label="投递时间">
          {DELIVERY_CODES.filter((code) => DELIVERIES[code].days <= home.maxScheduleDays).map((code) => (
            <DeliveryChoice
              key={code}
              code={code}
              isSelected={code === draft.delivery}
              onTap={() => desk.write({ delivery: code })}
            />
          ))}
        </Row>
      </DeskSection>
      <ReplyRequestRow desk={desk} postage={home.postage} />
    </>
  )
}

/**
 * Both inputs are controlled: each change goes into the draft and comes back as `value`. Because
 * the text lives there, it survives a change of the paper around it.
 */
function LetterFields({ desk, name }: { desk: WritingDesk; name: string }) {
  const { subject, body, paperCode } = useHolder(desk.draft)
  // Locks both fields during sending, so the text on screen can't move away from the one that is
  // on its way.
  const isSending = useHolder(desk.isSending)
  // Lets the enter key in the title move the focus on to the letter.
  const letter = useRef<TextField>(null)
  // The count below the letter is in graphemes, so an emoji made of several code points adds 1.
  return (
    <TimeMailLetterPaper code={paperCode}>
      <TextInput
        className={styles.subject}
        value={subject}
        onChange={(text) => desk.write({ subject: text })}
        hint="给这封信起个名字（可不填）"
        label="信的名字"
        maxLength={LONGEST_TITLE}
        enterKeyHint="next"
        onSubmit={() => letter.current?.focus()}
        disabled={isSending}
        testId="letter-subject"
      />
      <LetterLines>
        <TextInput
          ref={letter}
          className={styles.letter}
          value={body}
          onChange={(text) => desk.write({ body: text })}
          hint={`此刻想对${name}说些什么……`}
          label="信的内容"
          maxLength={LONGEST_LETTER}
          minLines={10}
          maxLines={18}
          disabled={isSending}
          testId="letter-body"
        />
      </LetterLines>
      <p className={styles.count}>
        {countGraphemes(body)}/{LONGEST_LETTER}
      </p>
    </TimeMailLetterPaper>
  )
}

/**
 * The words and the switch share one `toggle`, so a tap on either does the same and the larger
 * text is a target too.
 */
function ReplyRequestRow({ desk, postage }: { desk: WritingDesk; postage: number }) {
  const { isReplyRequested } = useHolder(desk.draft)
  // Negates the value of the current draw and ignores what `Switch` may pass.
  const toggle = () => desk.write({ isReplyRequested: !isReplyRequested })
  return (
    <section className={styles.reply} data-on={isReplyRequested ? '' : undefined}>
      <ToneTile icon="reply" tone="rose" />
      <Tappable className={styles.replyWords} onTap={toggle}>
        <b>期待一封回信</b>
        <small>回信包含在 {postage} 能量邮资中，不会再次扣费</small>
      </Tappable>
      <Switch value={isReplyRequested} onChange={toggle} label="期待一封回信" />
    </section>
  )
}
