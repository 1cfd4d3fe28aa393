import { useHolder } from '@/core/holders'
import { useIsCurrent, usePageHolder } from '@/core/router'
import { assetUrl } from '@/ui/assetUrl'
import { WarmGlowBackdropPainter } from '@/ui/decorations/backdrops'
import { buildFireflyParticles, FireflyFieldPainter } from '@/ui/painters/fireflies'
import { Painting } from '@/ui/painters/Painting'
import type { Painter } from '@/ui/painters/painter'
import styles from './LaunchScreen.module.css'
import { type LaunchState, startLaunch } from './launch'
import { OpeningBrandEmblem } from './OpeningBrandEmblem'
import { OpeningBrandTitle } from './OpeningBrandTitle'
import { BRAND_MARK, finishedLogo, openingAt } from './openingScene'

/** Loads the animation's picture and font in advance. */
export async function fetchOpening() {
  new Image().src = assetUrl(BRAND_MARK) ?? ''
  await document.fonts.load('32px LantingBrand', '澜汀')
}

/** The first page of the app, shown until the next one is known. */
export default function LaunchScreen() {
  const launch = usePageHolder((page) => startLaunch(page))
  const state = useHolder(launch.state)
  return (
    <div className={styles.screen} data-testid="launch-screen">
      {state.look === 'intro' ? (
        <>
          <OpeningScene {...state} />
          <button type="button" className={styles.skip} aria-label="跳过" onClick={launch.skipIntro} />
        </>
      ) : (
        <div className={styles.stillLogo} data-shown={state.look === 'logo' ? '' : undefined}>
          <OpeningBrandEmblem {...finishedLogo} />
        </div>
      )}
    </div>
  )
}

function OpeningScene({ intro }: LaunchState) {
  const isLeaving = !useIsCurrent()
  const { reveal, logo, signature } = openingAt(intro)
  return (
    <>
      <div className={styles.scene}>
        <WarmGlowBackdropPainter revealProgress={reveal} glowStrength={logo.glow} lightCentre="50% 40%" />
        <Painting
          paint={paintLights}
          inputs={(elapsed) => ({ time: elapsed / 9000, intensity: reveal })}
          isHeld={isLeaving}
        />
        <div className={styles.logo}>
          <OpeningBrandEmblem {...logo} />
        </div>
        <div className={styles.title}>
          <OpeningBrandTitle time={intro} />
        </div>
      </div>
      <p className={styles.signature} style={{ opacity: signature }}>
        TIDE · WELL
      </p>
    </>
  )
}

const AREA = { left: 0.06, top: 0.12, right: 0.94, bottom: 0.82 }

/** Lights around the logo and title, but not in front of them. */
const paintLights: Painter<{ time: number; intensity: number }> = (canvas, size, inputs) => {
  const logo = Math.min(0.5 * size.width, 210)
  const [x, y] = [0.5 * size.width, 0.4 * size.height + 0.2 * logo]
  const exclusion = { left: x - 0.6 * logo, right: x + 0.6 * logo, top: y - 0.55 * logo, bottom: y + 0.55 * logo }
  FireflyFieldPainter(canvas, size, { ...inputs, area: AREA, exclusion, particles: buildFireflyParticles() })
}
