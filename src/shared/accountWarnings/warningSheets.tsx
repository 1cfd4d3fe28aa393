import type { ChatRestriction, SafetyNotice } from '@/core/accountWarnings'
import { router, waitForNavigator } from '@/core/router'
import { showSnack } from '@/ui/feedback'
import { showAppSheet } from '@/ui/sheets'
import { RestrictionSheet } from './RestrictionSheet'
import { SafetyNoticeSheet } from './SafetyNoticeSheet'
import { createWarningPresenter } from './warningPresenter'

const showRestrictionSheet = (restriction: ChatRestriction) =>
  showAppSheet(({ close }) => <RestrictionSheet restriction={restriction} onClose={close} />)

const showSafetySheet = (notice: SafetyNotice) =>
  showAppSheet(({ close }) => (
    <SafetyNoticeSheet
      notice={notice}
      onClose={close}
      onAddContact={() => {
        close()
        void router.push('/setting/emergencyContact')
      }}
    />
  ))

/** Warnings can arrive before the first page is open, so this waits for it. */
export const warningPresenter = createWarningPresenter({
  showRestriction: async (restriction) => (await waitForNavigator()) && showRestrictionSheet(restriction),
  showSafety: async (notice) => (await waitForNavigator()) && showSafetySheet(notice),
  remindOfRestriction: ({ message }) => showSnack(message),
})

/** For the streams of chats and stories, which can contain warnings besides the reply. */
export const { checkStreamRestriction, handleSafetyEvent } = warningPresenter
