/*
 * Leads through changing a password: it loads the account, then shows the account check and after
 * it the new password. The object from `createPasswordChange` holds the current `step`; the page
 * picks the title and component for it and draws a spinner or an error view when there is nothing
 * to edit yet. When the step changes, the old one stays mounted beside the new one until its fade
 * has ended.
 */
import { useState } from 'react'
import { useHolder } from '@/core/holders'
import { router, useBackGuard, usePageHolder } from '@/core/router'
import { closeKeyboardOnDrag } from '@/ui/form/closeKeyboardOnDrag'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { AccountCheckStep } from './AccountCheckStep'
import { NewPasswordStep } from './NewPasswordStep'
import styles from './PasswordChangePage.module.css'
import { createPasswordChange, type PasswordChangeStep } from './passwordChange'

/**
 * The `Record` type makes the compiler ask for a title when a step is added.
 */
const TITLES: Record<PasswordChangeStep, string> = { verifyAccount: '核查账号', resetPassword: '修改密码' }
/**
 * Both components take just `change`, which lets `drawStep` render either in the same way. A new
 * step has to accept that prop too.
 */
const STEPS = { verifyAccount: AccountCheckStep, resetPassword: NewPasswordStep }

const PasswordTopBar = ({ step }: { step: PasswordChangeStep }) => (
  <header className={styles.bar}>
    <button type="button" className={styles.back} aria-label="返回" title="返回" onClick={() => void router.back()}>
      <Icon name="arrow_back_ios_new" size={21} />
    </button>
    <h1>{TITLES[step]}</h1>
  </header>
)

const PasswordLoadErrorView = ({ message, onRetry }: { message: string; onRetry: () => void }) => (
  <section className={styles.failed} role="alert">
    <span className={styles.failedIcon}>
      <Icon name="error_outline" size={38} />
    </span>
    <h2>加载失败</h2>
    <p>{message}</p>
    <button type="button" className={styles.retry} onClick={onRetry}>
      重新加载
    </button>
  </section>
)

/** The user enters the full account name, then a new password. */
export default function PasswordChangePage() {
  const change = usePageHolder((page) => {
    const change = createPasswordChange(page)
    // Started with the object, so that it doesn't run at each render. The retry button calls the
    // same `load` again.
    void change.load()
    return change
  })
  const { step, loadingAccount, pageError } = useHolder(change.state)
  // The last step stays on the page until it has faded out.
  const [settled, setSettled] = useState(step)
  // Hands the decision about going back to `change`, which knows the current step; the bar's
  // button merely calls `router.back()`.
  useBackGuard(change.goBack)

  // Draws a step that is either current or fading out. The step's name is its key, so React keeps
  // the same element, and with it the local state, when a current step becomes a leaving one.
  // `inert` keeps taps and focus away from the leaving one.
  const drawStep = (shown: PasswordChangeStep) => {
    const Step = STEPS[shown]
    const isLeaving = shown !== step
    return (
      <div
        key={shown}
        className={styles.step}
        data-testid={shown}
        data-leaving={isLeaving ? '' : undefined}
        inert={isLeaving}
        {...closeKeyboardOnDrag}
        onAnimationEnd={(event) => {
          // Animation events bubble, so one from an element inside the step must not end the fade
          // early. The leaving step goes away only through this event: if the styles gave it no
          // animation, it would stay mounted.
          if (isLeaving && event.target === event.currentTarget) setSettled(step)
        }}
      >
        <Step change={change} />
      </div>
    )
  }
  // The `Set` drops the duplicate when nothing is fading. After the check, `settled` is still
  // 'verifyAccount' and `step` is 'resetPassword', so both are drawn, the old one first; once
  // `settled` catches up, one remains.
  return (
    <div className={styles.page}>
      <PasswordTopBar step={step} />
      <main className={styles.body}>
        {loadingAccount ? (
          <div className={styles.loading}>
            <Spinner size={34} color="var(--accent-light)" />
          </div>
        ) : pageError ? (
          <PasswordLoadErrorView message={pageError} onRetry={() => void change.load()} />
        ) : (
          [...new Set([settled, step])].map(drawStep)
        )}
      </main>
    </div>
  )
}
