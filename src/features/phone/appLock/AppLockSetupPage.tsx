/*
 * Leads the user through the phone settings that app lock needs, one numbered card for each step.
 * createLockSetup holds the phone's status and what was opened, and listSetupSteps turns both into
 * steps on each render, so a card becomes done as soon as the state says so. The footer button
 * then closes the page and reports success.
 */
import { useHolder } from '@/core/holders'
import { usePage, usePageHolder } from '@/core/router'
import { isAppLockReady } from '@/shared/appLock'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import { LoadingView } from '@/ui/states'
import styles from './AppLockSetupPage.module.css'
import { createLockSetup } from './lockSetup'
import { AppLockIntro, AppLockNote } from './pieces'
import { listSetupSteps, type SetupStep } from './setupSteps'

/**
 * A step that is neither done nor optional gives a falsy value, and the card draws no tag.
 */
const tagOf = ({ isDone, isOptional }: SetupStep) => {
  if (isDone) return isOptional ? '已设置' : '已开启'
  return isOptional && '可选'
}

interface StepCardProps {
  step: SetupStep
  /**
   * Counts from 1 and gives way to a check mark when the step is done; the other cards keep their
   * numbers.
   */
  number: number
  onOpen: () => void
}

/**
 * A finished step loses its hint and button, so `onOpen` can only come from an unfinished one.
 */
const StepCard = ({ step, number, onOpen }: StepCardProps) => {
  const { title, text, hint, isDone } = step
  const tag = tagOf(step)
  // React writes false on a data attribute out as text, and a selector for the bare attribute
  // would match it; undefined leaves the attribute off.
  return (
    <li className={styles.step} data-done={isDone || undefined}>
      <h2>
        <span className={styles.number}>{isDone ? <Icon name="check" size={16} /> : number}</span>
        <span className={styles.title}>{title}</span>
        {tag && <span className={styles.tag}>{tag}</span>}
      </h2>
      <p className={styles.text}>{text}</p>
      {!isDone && (
        <div className={styles.hint}>
          <p>{hint}</p>
          <SecondaryButton label="去开启" height={38} expand={false} onTap={onOpen} />
        </div>
      )}
    </li>
  )
}

/** Guides the user through the phone's settings. Closes with true if app lock can work. */
export default function AppLockSetupPage() {
  const page = usePage()
  const setup = usePageHolder(createLockSetup)
  const { status, opened } = useHolder(setup.state)
  // Judged from the status and not from the steps, so an unfinished optional step doesn't by
  // itself hold the button back.
  const isReady = status !== undefined && isAppLockReady(status)
  // Shown only once the status has come. Until the phone is ready the button has no handler, and
  // its label says what is left to do.
  const done = (
    <div className={styles.footer}>
      <PrimaryButton
        label={isReady ? '好了，去选应用' : '把上面两步开完'}
        glow={false}
        onTap={isReady ? () => page.close(true) : undefined}
      />
    </div>
  )
  return (
    <PageFrame title="开启应用锁" footer={status && done}>
      {status ? (
        <div className={styles.list}>
          <AppLockIntro title="ta 帮你看着几个应用" chip="需要两个系统权限，下面一步一步来">
            你挑几个想少刷的应用交给 ta。之后打开时会被拦下来，得去跟 ta 说说话、把 ta 哄高兴了，才放你进去。
          </AppLockIntro>
          <ol className={styles.steps}>
            {listSetupSteps(status, opened).map((step, index) => (
              <StepCard key={step.key} step={step} number={index + 1} onOpen={() => void setup.open(step)} />
            ))}
          </ol>
          <AppLockNote>
            这是个给自己加一道坎的玩法，不是强制管控。你真想绕过去随时可以——把澜汀从后台划掉就行。它挡住的是"手一滑又点开了"的那一下。
          </AppLockNote>
        </div>
      ) : (
        <LoadingView />
      )}
    </PageFrame>
  )
}
