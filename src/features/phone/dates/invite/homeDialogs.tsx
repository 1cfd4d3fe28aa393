/*
 * Implements the dialogs that `createDatesHome` asks for, which keeps JSX out of that logic.
 * Questions resolve with the user's answer, or with undefined when dismissed, while the sending
 * card stays until its returned function is called.
 */
import { showAppDialog } from '@/ui/sheets'
import look from '../look/dateLook.module.css'
import { openDateSheet, showDateSheet } from '../look/sheet'
import type { InvitationInputs } from '../map/datesHome'
import type { DateFriend, DateLocation, DateSettings } from '../records/home'
import { DateSettingsSheet, InvitationSendingCard, InvitationSheet } from './InvitationSheet'
import type { InvitationChoice } from './invitation'

export const homeDialogs = {
  askInvitation: (inputs: InvitationInputs) =>
    openDateSheet<InvitationChoice>((close) => <InvitationSheet {...inputs} onSend={close} />),

  showSending({ name: place }: DateLocation, { name, avatarUrl }: DateFriend): () => void {
    // Does nothing until the dialog has been drawn and puts its own function here.
    let close = () => {}
    void showAppDialog(
      (dialog) => {
        close = () => dialog.close()
        return (
          <div className={look.dates}>
            <InvitationSendingCard name={name} avatarUrl={avatarUrl} place={place} />
          </div>
        )
      },
      { barrier: 0.72, dismissible: false, width: 260 },
    )
    // The wrapper looks up `close` when it is called. Returning `close` itself could hand out the
    // empty function from above.
    return () => close()
  },

  async askSettings({ isProactive }: DateSettings): Promise<DateSettings | undefined> {
    const wanted = await showDateSheet<boolean>((close) => (
      <DateSettingsSheet isProactive={isProactive} onSave={close} />
    ))
    // Compares with undefined because false is a real answer: the user switched invitations off.
    return wanted === undefined ? undefined : { isProactive: wanted }
  },
}
