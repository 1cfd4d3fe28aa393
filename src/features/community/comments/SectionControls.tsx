/*
 * Holds the author's controls for a comment section, and the bar shown to users who may not write.
 * The menu and the closed banner both lead to confirmAndSetClosed, which asks first and then lets
 * the section make the change. The permission row changes who may comment. The parts keep no state
 * of their own: they read the section's holder, so progress started in one shows in the others.
 */
import { useRef } from 'react'
import { useHolder } from '@/core/holders'
import { CommentsClosedBanner } from '@/shared/comments/CommentsClosed'
import { IconButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { confirmInDialog, showPopupMenu } from '@/ui/sheets'
import type { CommentSection } from './commentSection'
import { type Permission, permissionDeniedText } from './commentSettings'
import styles from './SectionControls.module.css'

const CLOSING = '关闭后所有评论对其他人隐藏，大家也不能再评论；评论不会删除，随时可以重新打开。'
/**
 * Added to the closing text only while a red packet is active.
 */
const PACKET_ENDS = '进行中的红包会提前结束，剩余部分按到期规则退回给你。'
const OPENING = '重新打开后，之前的评论会恢复对所有人可见，大家也可以继续评论。'

/**
 * `closed` is the state wanted, not the present one: true closes the comments, false reopens them.
 */
async function confirmAndSetClosed(section: CommentSection, closed: boolean) {
  // Read when called rather than taken from a render, so a switch already under way stops a second
  // dialog from opening.
  const { switching, redPacket } = section.state.get()
  if (switching) return
  // With an ACTIVE packet the message has two lines, the second about the packet ending early; any
  // other status, or no packet, leaves CLOSING alone. When reopening, this text isn't used.
  const closing = redPacket?.status === 'ACTIVE' ? `${CLOSING}\n${PACKET_ENDS}` : CLOSING
  const isConfirmed = await confirmInDialog({
    title: closed ? '关闭评论区？' : '重新打开评论区？',
    message: closed ? closing : OPENING,
    testId: 'agent-comments-switch-confirm',
    yes: closed ? '关闭评论区' : '重新打开',
    destructive: closed,
  })
  // Declining the dialog leaves the section as it was.
  if (isConfirmed) await section.setClosed(closed)
}

/** The author's menu in the title row. */
export function CommentAreaMenu({ section, closed }: { section: CommentSection; closed: boolean }) {
  const isBusy = useHolder(section.state, ({ switching }) => switching)
  // The popup menu is anchored to this span, which wraps the button.
  const place = useRef<HTMLSpanElement>(null)
  const open = async () => {
    // Gives null while the span isn't mounted, and then nothing further happens.
    const choice =
      place.current &&
      (await showPopupMenu(place.current, [
        closed
          ? { label: '重新打开评论区', value: 'switch', icon: 'forum', testId: 'agent-comment-switch-item' }
          : {
              label: '关闭评论区',
              value: 'switch',
              icon: 'comments_disabled',
              destructive: true,
              testId: 'agent-comment-switch-item',
            },
      ]))
    // The menu has a single item, so a choice of any kind means switching. `closed` is the value
    // the menu was opened with, so the wish matches the label that was tapped.
    if (choice) await confirmAndSetClosed(section, !closed)
  }
  return (
    <span ref={place}>
      <IconButton
        icon="more_horiz"
        label="评论区设置"
        busy={isBusy}
        testId="agent-comment-page-menu"
        onTap={() => void open()}
      />
    </span>
  )
}

export function ClosedForAuthor({ section }: { section: CommentSection }) {
  const isBusy = useHolder(section.state, ({ switching }) => switching)
  // The banner stands only over closed comments, so its target is fixed at false.
  return <CommentsClosedBanner busy={isBusy} onReopen={() => void confirmAndSetClosed(section, false)} />
}

/**
 * The order here is the order of the buttons; each value goes to changePermission as it is.
 */
const OPTIONS: readonly { value: Permission; label: string }[] = [
  { value: 'ALL', label: '所有人' },
  { value: 'MUTUAL', label: '仅互关' },
]

/** Lets the author choose who may comment. */
export function CommentPermissionRow({ section }: { section: CommentSection }) {
  const { permission, savingPermission } = useHolder(section.state)
  // Draws nothing until the permission is known, and nothing for users who aren't the author.
  if (!permission?.isAuthor) return null
  // Whatever isn't 'MUTUAL' gets the public icon and text, while a button counts as pressed only
  // on an exact match. With 'ALL', the icon is public and 所有人 is pressed.
  const isMutual = permission.permission === 'MUTUAL'
  return (
    <section className={styles.permission} data-testid="agent-comment-permission-setting">
      <span className={styles.emblem}>
        {savingPermission ? <Spinner size={16} /> : <Icon name={isMutual ? 'group' : 'public'} size={18} />}
      </span>
      <div className={styles.words}>
        <b>评论权限</b>
        <p>{isMutual ? '只有和你互相关注的用户可以评论' : '所有人都可以评论'}</p>
      </div>
      <fieldset className={styles.choice} aria-label="评论权限">
        {OPTIONS.map(({ value, label }) => (
          <button
            key={value}
            type="button"
            aria-pressed={value === permission.permission}
            disabled={savingPermission}
            data-testid={`agent-comment-permission-${value}`}
            onClick={() => void section.changePermission(value)}
          >
            {label}
          </button>
        ))}
      </fieldset>
    </section>
  )
}

/** Replaces the input for users who may not comment. */
export function PermissionDeniedBar({ section }: { section: CommentSection }) {
  // Selects just the permission, the one part of the state the text depends on.
  const permission = useHolder(section.state, (state) => state.permission)
  return (
    <p className={styles.denied} data-testid="agent-comment-permission-denied">
      <Icon name="lock" size={18} />
      <span>{permissionDeniedText(permission)}</span>
    </p>
  )
}
