/** Three loud frames in a row are somebody who speaks; a cough or a door isn't. */
const LOUD_FRAMES = 3
const CALIBRATION_FRAMES = 10
/** What the echo canceller lets through while it gets used to a new sound. */
const DEAF_MS = 150

/** Hears whether the user speaks over the agent. Make a new one with each start of the microphone. */
export function createSpeechWatch(noiseBefore = 0) {
  let noise = noiseBefore
  let sum = 0
  let count = 0
  let loud = 0
  return {
    get noise() {
      return noise
    },
    /** `agentSpeaksFor`: milliseconds since the agent began, nothing while it is silent. True when it must fall silent. */
    hear(level: number, agentSpeaksFor: number | undefined): boolean {
      if (agentSpeaksFor === undefined && count < CALIBRATION_FRAMES) {
        count++
        sum += level
        noise = sum / count
      }
      const threshold = Math.min(Math.max(noise + 0.25, 0.35), 0.7)
      const isLoud = agentSpeaksFor !== undefined && agentSpeaksFor >= DEAF_MS && level >= threshold
      loud = isLoud ? loud + 1 : 0
      if (loud < LOUD_FRAMES) return false
      loud = 0
      return true
    },
  }
}
