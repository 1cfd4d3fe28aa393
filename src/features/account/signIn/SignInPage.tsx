import { useEffect, useRef } from 'react'
import { useHolder } from '@/core/holders'
import { pushSocket } from '@/core/pushSocket'
import { router, usePageHolder } from '@/core/router'
import { session } from '@/core/session'
import { openAccountPicker } from '@/features/account/accountPicker'
import { haptic } from '@/platform/phone'
import { SignInBackdropPainter } from '@/ui/decorations/SignInBackdropPainter'
import { showBanNotice, showRegistrationChoice } from './dialogs'
import { keepNumber } from './keepNumber'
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
    // the dialog shows this reason, so it must not be shown a second time
    session.takeBanReason()
    return showBanNotice(message)
  },
  bridge: thirdPartyBridge,
  open: router.go,
  welcome() {
    haptic('heavy')
    void pushSocket.connect()
  },
}

export default function SignInPage() {
  const signIn = usePageHolder((page) => {
    void refreshLoginOptions()
    const signIn = createSignIn(page, tools)
    void keepNumber(page, signIn)
    return signIn
  })
  const stage = useHolder(signIn.state, (state) => state.stage)
  const firstStage = useRef(true)

  useEffect(() => {
    // If a session has ended on another page because of a ban, the reason is shown here.
    const notice = session.takeBanReason()
    if (notice) void showBanNotice(notice)
  }, [])
  const isSigningIn = useHolder(signIn.state, (state) => state.status === 'loading')
  // most users see the guide next, so load its code while the service answers
  useEffect(() => {
    if (isSigningIn) router.prepare('/guide')
  }, [isSigningIn])
  useEffect(() => {
    if (stage === 'bindPhone') firstStage.current = false
  }, [stage])

  return (
    <div className={styles.page} data-testid="sign-in-page">
      <SignInBackdropPainter />
      {/* each step starts at its top, no matter how far the last one was scrolled */}
      <div key={stage} className={styles.content}>
        <div className={styles.stage} data-first={firstStage.current && stage === 'main' ? '' : undefined}>
          {stage === 'main' ? <SignInForm signIn={signIn} /> : <PhoneBindingStep signIn={signIn} />}
        </div>
      </div>
    </div>
  )
}
