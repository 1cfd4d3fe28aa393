import { type ReactNode, useEffect, useRef } from 'react'
import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { type LegalDocument, legalDocuments } from '@/shared/records/legalDocuments'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import styles from './SignInConsentBlock.module.css'
import type { SignIn } from './signIn'
import { isConsentErrorText } from './signInState'

interface ConsentBoxProps {
  checked: boolean
  onChange: (checked: boolean) => void
  label: string
  testId: string
  children: ReactNode
}

/** A tap on the text also ticks the box. */
const ConsentBox = ({ checked, onChange, label, testId, children }: ConsentBoxProps) => (
  // biome-ignore lint/a11y/useSemanticElements: the words inside belong to the box
  <button
    type="button"
    role="checkbox"
    className={styles.box}
    aria-checked={checked}
    aria-label={label}
    data-testid={testId}
    onClick={() => onChange(!checked)}
  >
    <span className={styles.mark}>
      <i>{checked && <Icon name="check" size={14} />}</i>
    </span>
    {children}
  </button>
)

const LegalLink = ({ document, testId, children }: { document: LegalDocument; testId: string; children: string }) => (
  <Tappable className={styles.link} testId={testId} onTap={() => void router.push(legalDocuments[document])}>
    {children}
  </Tappable>
)

/** What users must confirm before they sign in, no matter how. */
export function SignInConsentBlock({ signIn }: { signIn: SignIn }) {
  const adultConfirmed = useHolder(signIn.state, (state) => state.adultConfirmed)
  const consentAccepted = useHolder(signIn.state, (state) => state.consentAccepted)
  const isMissed = useHolder(signIn.state, ({ errorText }) => isConsentErrorText(errorText))
  const block = useRef<HTMLDivElement>(null)
  // On small phones and above the keyboard, the boxes that the error asks for would be outside the visible area.
  useEffect(
    () =>
      signIn.state.watch(({ errorText }) => {
        if (!isConsentErrorText(errorText)) return
        if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur()
        // the error above it needs this long to expand
        setTimeout(() => block.current?.scrollIntoView({ block: 'nearest', behavior: 'smooth' }), 240)
      }),
    [signIn],
  )
  return (
    <div ref={block} className={styles.block} data-missed={isMissed ? '' : undefined}>
      <ConsentBox
        checked={adultConfirmed}
        onChange={signIn.setAdultConfirmed}
        label="我已满18周岁"
        testId="login-adult-confirmation-checkbox"
      >
        我已满18周岁
      </ConsentBox>
      <div className={styles.line}>
        <ConsentBox
          checked={consentAccepted}
          onChange={signIn.setConsentAccepted}
          label="已阅读并同意用户协议和隐私政策"
          testId="login-legal-consent-checkbox"
        >
          我已阅读并同意
        </ConsentBox>
        <LegalLink document="userAgreement" testId="user-agreement-link">
          《用户协议》
        </LegalLink>
        和
        <LegalLink document="privacyPolicy" testId="privacy-policy-link">
          《隐私政策》
        </LegalLink>
      </div>
    </div>
  )
}
