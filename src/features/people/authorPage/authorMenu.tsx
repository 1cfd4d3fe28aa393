/*
 * Runs the menu in the corner of an author's page. A sheet first returns the chosen action;
 * blocking then asks for confirmation and goes to the shared `VisitedAuthor`, while the other
 * actions open a report about one part of the profile. The steps run one after another, and
 * dismissing the sheet ends the flow without any change.
 */
import { haptic } from '@/platform/phone'
import { reportContent } from '@/shared/report/contentReport'
import type { IconName } from '@/ui/Icon'
import { MenuGroupCard, MenuRow } from '@/ui/MenuRows'
import { AppBottomSheet, confirmInDialog, showAppSheet } from '@/ui/sheets'
import type { AuthorProfile } from './authorProfile'
import type { VisitedAuthor } from './visitedAuthor'

/**
 * Split from the picture kinds because `reportText` builds its subject differently and also passes
 * a text for when reporting isn't available.
 */
type TextKind = 'user-nickname' | 'user-bio'
type AuthorAction = 'block' | 'user-avatar' | 'user-background' | TextKind

/**
 * Keyed by the report kinds, so the type checker demands a noun here for each kind that the report
 * functions look up.
 */
const SUBJECTS = {
  'user-avatar': '头像',
  'user-background': '主页背景',
  'user-nickname': '昵称',
  'user-bio': '简介',
} as const

interface MenuEntry {
  action: AuthorAction
  icon: IconName
  title: string
  subtitle: string
}

/**
 * Builds the rows for this profile. The first one has the same action `block` both ways, since
 * `toggleBlock` picks the direction from the profile. An introduction that is empty or only spaces
 * gets no report row, as there is nothing to report.
 */
const entriesFor = ({ blockedByViewer, introduction }: AuthorProfile): MenuEntry[] => [
  blockedByViewer
    ? { action: 'block', icon: 'how_to_reg', title: '解除拉黑', subtitle: '允许对方重新访问你的主页与智能体' }
    : { action: 'block', icon: 'block', title: '拉黑用户', subtitle: '对方将无法访问你的主页与智能体' },
  { action: 'user-avatar', icon: 'face', title: '举报头像', subtitle: '该用户的头像图片存在违规内容' },
  { action: 'user-background', icon: 'image', title: '举报主页背景', subtitle: '该用户的主页背景图存在违规内容' },
  { action: 'user-nickname', icon: 'badge', title: '举报昵称', subtitle: '该用户的昵称存在违规内容' },
  ...(introduction.trim()
    ? [{ action: 'user-bio', icon: 'edit_note', title: '举报简介', subtitle: '该用户的个人简介存在违规内容' } as const]
    : []),
]

/**
 * Resolves with the tapped row's action, which `close` hands over. The action is taken out of the
 * entry because `MenuRow` gets it only as its key.
 */
const askForAction = (profile: AuthorProfile) =>
  showAppSheet<AuthorAction>(({ close }) => (
    <AppBottomSheet padding="4px 16px 16px">
      <MenuGroupCard>
        {entriesFor(profile).map(({ action, ...entry }) => (
          <MenuRow
            key={action}
            {...entry}
            color={action === 'block' ? 'var(--error)' : undefined}
            fill={action === 'block' ? 'var(--error-tint)' : undefined}
            end={null}
            onTap={() => close(action)}
          />
        ))}
      </MenuGroupCard>
    </AppBottomSheet>
  ))

/**
 * Only blocking is marked as destructive; it also ends the follow relation, which unblocking
 * doesn't bring back, so the message says so beforehand.
 */
const confirmBlock = ({ blockedByViewer, name }: AuthorProfile) =>
  confirmInDialog({
    title: blockedByViewer ? '解除拉黑' : `拉黑${name}`,
    message: blockedByViewer
      ? '解除后，对方可以重新访问你的主页和智能体。'
      : '拉黑后，对方无法访问你的主页和智能体，双方关注关系也会解除。',
    yes: blockedByViewer ? '解除' : '拉黑',
    destructive: !blockedByViewer,
  })

const reportPicture = (kind: 'user-avatar' | 'user-background', { userId, name }: AuthorProfile) =>
  reportContent({ kind, id: userId, subject: `${name} 的${SUBJECTS[kind]}` })

/**
 * A blank name would leave empty quotation marks in the subject, so the wording without a name is
 * used then.
 */
function reportText(kind: TextKind, { userId, name }: AuthorProfile) {
  const what = SUBJECTS[kind]
  return reportContent({
    kind,
    id: userId,
    subject: name.trim() ? `举报「${name.trim()}」的${what}` : `举报用户${what}`,
    unavailable: `当前版本暂不支持举报${what}，请在「设置-联系我们」反馈`,
  })
}

/** Lets a visitor report or block the author. */
export async function openAuthorMenu(author: VisitedAuthor, profile: AuthorProfile): Promise<void> {
  haptic('light')
  const action = await askForAction(profile)
  if (action === 'block') {
    // The same profile serves for the question and the action, so the direction confirmed is the
    // one carried out.
    if (await confirmBlock(profile)) await author.toggleBlock(profile)
  } else if (action === 'user-avatar' || action === 'user-background') await reportPicture(action, profile)
  else if (action) await reportText(action, profile)
}
