/*
 * Puts the sign-in page together and moves between its two stages, the form and the binding of a
 * phone number. The sign-in logic gets its dialogs, navigation and phone functions through the
 * tools object and reports the stage through its state, which decides what is drawn. A ban notice
 * left in the session is taken when read, so that it is told once.
 */
import { type MouseEvent, useEffect, useRef } from 'react'
import { useHolder } from '@/core/holders'
import { pushSocket } from '@/core/pushSocket'
import { router, usePageHolder } from '@/core/router'
import { session } from '@/core/session'
import { openAccountPicker } from '@/features/accountPicker'
import { haptic } from '@/platform/phone'
import { SignInBackdropPainter } from '@/ui/decorations/SignInBackdropPainter'
import { showBanNotice, showRegistrationChoice } from './dialogs'
import { refreshLoginOptions } from './loginOptions'
import { PhoneBindingStep } from './PhoneBindingStep'
import { SignInForm } from './SignInForm'
import styles from './SignInPage.module.css'
import { createSignIn, type SignInTools } from './signIn'
import { thirdPartyBridge } from './thirdParty'

const tools: SignInTools = {
  pickAccount: openAccountPicker,
  askRegistration: showRegistrationChoice,
  tellBanned(message) {
    // the same refusal waits to be told here
    session.takePendingBanNotice()
    return showBanNotice(message)
  },
  bridge: thirdPartyBridge,
  open: router.go,
  welcome() {
    haptic('heavy')
    void pushSocket.connect()
  },
}

/**
 * closest also finds the field or button around a tapped icon or label, so such a tap does not
 * take the focus away.
 */
function closeKeyboard(event: MouseEvent) {
  const isField = (event.target as Element).closest('input, button')
  if (!isField && document.activeElement instanceof HTMLInputElement) document.activeElement.blur()
}

export default function SignInPage() {
  // The login options are fetched without waiting, so the page appears at once and follows when
  // the answer arrives.
  const signIn = usePageHolder((page) => {
    void refreshLoginOptions()
    return createSignIn(page, tools)
  })
  const stage = useHolder(signIn.state, (state) => state.stage)
  // Marks the very first form. It is a ref because the change needs no drawing of its own: once
  // bindPhone has been shown, a return to main finds it false and data-first is left out.
  const firstStage = useRef(true)

  useEffect(() => {
    // A session that ended on another page says here why.
    const notice = session.takePendingBanNotice()
    if (notice) void showBanNotice(notice)
  }, [])
  useEffect(() => {
    if (stage === 'bindPhone') firstStage.current = false
  }, [stage])

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a tap beside the fields only closes the keyboard
    // biome-ignore lint/a11y/useKeyWithClickEvents: there is a key for that on the keyboard itself
    <div className={styles.page} data-testid="sign-in-page" onClick={closeKeyboard}>
      <SignInBackdropPainter />
      <div className={styles.content}>
        <div key={stage} className={styles.stage} data-first={firstStage.current && stage === 'main' ? '' : undefined}>
          {stage === 'main' ? <SignInForm signIn={signIn} /> : <PhoneBindingStep signIn={signIn} />}
        </div>
      </div>
    </div>
  )
}
