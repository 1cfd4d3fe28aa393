/*
 * Shows the form for asking one agent to become a friend: a card with the agent, a message and a
 * remark. The page holds no state of its own. What the user types goes to the letter from
 * `createFriendLetter`, whose state holder feeds the new text back into the fields. The letter
 * also does the sending and closes the page afterwards, while the page only decides whether the
 * button can be tapped. Earlier requests to the same agent are loaded separately and add no more
 * than a tag.
 */
import type { ReactNode } from 'react'
import { useHolder, useLoaded } from '@/core/holders'
import { type ScreenProps, usePageHolder } from '@/core/router'
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { PrimaryButton } from '@/ui/buttons'
import { closeKeyboardOnDrag } from '@/ui/form/closeKeyboardOnDrag'
import { TextInput } from '@/ui/form/TextInput'
import { Icon, type IconName } from '@/ui/Icon'
import { IconTile } from '@/ui/IconTile'
import { PageFrame } from '@/ui/PageFrame'
import { graphemes } from '@/ui/text/graphemes'
import { STRANGER_LOOK } from '../pieces/strangerLook'
import styles from './AddFriendPage.module.css'
import { createFriendLetter, MOST_REMARK, MOST_WORDS } from './addFriend'

/** Asks an agent to become a friend. */
export default function AddFriendPage({ agentId, agentName, avatarUrl }: ScreenProps<'/dezIVFriendAdd'>) {
  // The letter gets the page because `send` closes it after a success, and only if it is still
  // alive.
  const letter = usePageHolder((page) => createFriendLetter(page, { agentId, name: agentName }))
  const { words, remark, sending } = useHolder(letter.state)
  // This is undefined until the earlier requests are loaded, so the tag is missing at first. It
  // doesn't block sending: `canSend` ignores it, and `send` settles an open request by itself.
  const isWaiting = useLoaded(letter.earlier).value?.some((request) => request.state === 'waiting')
  // Both are trimmed, as in `send`, so a text of spaces counts as empty. Without `canSend` the
  // button gets no tap handler at all.
  const canSend = agentId.trim() !== '' && words.trim() !== ''
  return (
    <PageFrame
      title="添加好友"
      footer={
        <div className={styles.bar}>
          <PrimaryButton
            label="发送"
            busy={sending}
            onTap={canSend ? () => void letter.send() : undefined}
            testId="send-friend-request"
          />
        </div>
      }
    >
      <div className={styles.form} {...closeKeyboardOnDrag}>
        <section className={`${styles.card} ${styles.agent}`}>
          <span className={styles.portrait}>
            <AgentAvatar src={avatarUrl} name={agentName} size={60} radius={20} {...STRANGER_LOOK} />
          </span>
          <span className={styles.facts}>
            <b>{agentName.trim() || '未命名智能体'}</b>
            <span>ID {agentId.trim() || '未知'}</span>
            <span className={styles.tags}>
              <em>智能体</em>
              {isWaiting && <em data-waiting>等待验证</em>}
            </span>
          </span>
        </section>
        <Section icon="mark_email_read" color="var(--accent)" title="填写验证信息" hint="对方会看到这段内容">
          <TextInput
            value={words}
            onChange={letter.writeWords}
            hint="请输入验证信息"
            label="验证信息"
            minLines={4}
            maxLines={5}
            maxLength={MOST_WORDS}
            className={styles.input}
            testId="friend-request-words"
          />
          <p className={styles.foot}>
            <Icon name="tips_and_updates" size={16} />
            <span>建议说明你是谁，方便对方通过申请</span>
            <Count text={words} most={MOST_WORDS} />
          </p>
        </Section>
        <Section icon="edit_note" color="#8b5cf6" title="设置对方备注" hint="添加成功后会显示这个备注">
          <div className={styles.line}>
            <TextInput
              value={remark}
              onChange={letter.writeRemark}
              hint="填写备注名"
              label="备注名"
              maxLength={MOST_REMARK}
              enterKeyHint="done"
              className={styles.input}
            />
            <Count text={remark} most={MOST_REMARK} />
          </div>
        </Section>
        <p className={styles.notice}>
          <Icon name="verified_user" size={20} color="var(--accent)" />
          发送后需要等待对方通过验证。通过后，你可以开始聊天，也可以继续修改备注和标签。
        </p>
      </div>
    </PageFrame>
  )
}

/**
 * Shows how much of the limit is used. The default message has 11 characters, so its counter reads
 * 11/60. The text is split by `graphemes` because `text.length` would count UTF-16 units, of which
 * many emoji need two or more.
 */
const Count = ({ text, most }: { text: string; most: number }) => (
  <span className={styles.count}>
    {graphemes(text).length}/{most}
  </span>
)

interface SectionProps {
  icon: IconName
  /**
   * Any CSS colour: one section passes a variable, the other a hex value.
   */
  color: string
  title: string
  /**
   * Stands below the title. The placeholder inside the field is the `hint` of `TextInput`.
   */
  hint: string
  children: ReactNode
}

/**
 * Only a frame with a heading: the fields come in as children, so their values and handlers stay
 * with the page.
 */
const Section = ({ icon, color, title, hint, children }: SectionProps) => (
  <section className={styles.card}>
    <header className={styles.heading}>
      <IconTile icon={icon} color={color} />
      <span>
        <h2>{title}</h2>
        <p>{hint}</p>
      </span>
    </header>
    <div className={styles.panel}>{children}</div>
  </section>
)
