/*
 * Asks a visitor in two steps whether to block an author or lift the block. A sheet returns the
 * chosen action, a dialog confirms it, and only then does the author's toggleBlock run. One
 * profile goes through all steps, so its blockedByViewer decides the texts as well as the
 * direction of the change.
 */
import { haptic } from '@/platform/phone'
import type { IconName } from '@/ui/Icon'
import { MenuGroupCard, MenuRow } from '@/ui/MenuRows'
import { AppBottomSheet, askInDialog, showAppSheet } from '@/ui/sheets'
import type { AuthorProfile } from './authorProfile'
import type { VisitedAuthor } from './visitedAuthor'

export type AuthorAction = 'block'

interface MenuEntry {
  action: AuthorAction
  icon: IconName
  title: string
  subtitle: string
}

/**
 * Both directions share the action 'block', because toggleBlock reads the direction from the
 * profile.
 */
const entriesFor = ({ blockedByViewer }: AuthorProfile): MenuEntry[] => [
  blockedByViewer
    ? { action: 'block', icon: 'how_to_reg', title: '解除拉黑', subtitle: '允许对方重新访问你的主页与智能体' }
    : { action: 'block', icon: 'block', title: '拉黑用户', subtitle: '对方将无法访问你的主页与智能体' },
]

/**
 * The row's tap passes its action to close, which makes it the result of the sheet.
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

const confirmBlock = ({ blockedByViewer, name }: AuthorProfile) =>
  askInDialog<boolean>({
    title: blockedByViewer ? '解除拉黑' : `拉黑${name}`,
    message: blockedByViewer
      ? '解除后，对方可以重新访问你的主页和智能体。'
      : '拉黑后，对方无法访问你的主页和智能体，双方关注关系也会解除。',
    actions: [
      { label: '取消', value: false, quiet: true },
      blockedByViewer ? { label: '解除', value: true } : { label: '拉黑', value: true, destructive: true },
    ],
  })

/** What a visitor can do about somebody beyond following them. */
export async function openAuthorMenu(author: VisitedAuthor, profile: AuthorProfile): Promise<void> {
  haptic('light')
  const action = await askForAction(profile)
  // Any other result of the sheet ends here without a question, and '取消' gives false, so nothing
  // is sent.
  if (action === 'block' && (await confirmBlock(profile))) await author.toggleBlock(profile)
}
