import '@/ui/fonts/brandFont.css'
import { useEffect, useRef } from 'react'
import { router, useIsCurrent, usePage } from '@/core/router'
import { haptic } from '@/platform/phone'
import { buildFireflyParticles, FireflyFieldPainter } from '@/ui/painters/fireflies'
import { Painting } from '@/ui/painters/Painting'
import { OnboardingControls } from './OnboardingControls'
import { OnboardingPageView } from './OnboardingPageView'
import styles from './OnboardingScreen.module.css'
import { onboardingPages } from './onboardingPages'
import { usePager } from './usePager'

const LIGHTS = {
  intensity: 0.8,
  area: { left: 0, top: 0.05, right: 1, bottom: 0.62 },
  particles: buildFireflyParticles(22, 11),
}

/** The home page is loaded in advance, but not during the first frames of this page. */
const PREPARE_AFTER_MS = 400

/** Three pages that introduce the app. */
export default function OnboardingScreen() {
  const { position, moveTo, isMoving, bind } = usePager()
  const index = Math.min(Math.max(Math.round(position), 0), onboardingPages.length - 1)
  const isLast = index === onboardingPages.length - 1
  const finishOnboarding = useFinishOnboarding()
  const isLeaving = !useIsCurrent()
  const page = usePage()

  useEffect(() => {
    // the user continues there and shouldn't have to wait
    const timer = setTimeout(() => router.prepare('/home'), PREPARE_AFTER_MS)
    return () => clearTimeout(timer)
  }, [])

  const shown = useRef(index)
  useEffect(() => {
    if (shown.current !== index) haptic('selection')
    shown.current = index
  }, [index])

  useEffect(() => {
    if (index === 0) return
    return page.onBack(() => {
      moveTo(index - 1)
      return false
    })
  }, [page, index, moveTo])

  /** Ignores taps while the page is moving: the second of two quick taps would hit the next page's button. */
  function advance() {
    if (isMoving()) return
    if (isLast) finishOnboarding()
    else moveTo(index + 1)
  }
  return (
    <div className={styles.screen} data-testid="onboarding-screen">
      <div className={styles.pager} {...bind}>
        {onboardingPages.map((page, at) => (
          <OnboardingPageView key={page.title} page={page} index={at} position={position} isCurrent={at === index} />
        ))}
      </div>
      {/* stops while this page fades out, because the home page needs the time */}
      <Painting
        paint={FireflyFieldPainter}
        inputs={(elapsed) => ({ ...LIGHTS, time: elapsed / 14_000 })}
        isHeld={isLeaving}
      />
      <button type="button" className={styles.skip} disabled={isLast} onClick={finishOnboarding}>
        跳过
      </button>
      <div className={styles.controls}>
        <OnboardingControls count={onboardingPages.length} index={index} onAdvance={advance} />
      </div>
    </div>
  )
}

/** Returns a function that opens the home page. Further calls do nothing. */
function useFinishOnboarding() {
  const page = usePage()
  return () => {
    if (!page.alive) return
    haptic('medium')
    router.fadeTo('/home')
  }
}
