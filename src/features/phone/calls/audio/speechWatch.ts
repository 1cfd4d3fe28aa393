/** This many loud frames in a row count as speech. A cough or a door is shorter. */
const LOUD_FRAMES = 3
const CALIBRATION_FRAMES = 10
/** The beginning of a reply is ignored, because the echo canceller needs this long to adapt to it. */
const DEAF_MS = 150

/** Detects whether the user interrupts the agent. Create a new one whenever the microphone starts. */
export function createSpeechWatch(noiseBefore = 0) {
  let noise = noiseBefore
  let sum = 0
  let count = 0
  let loud = 0
  return {
    get noise() {
      return noise
    },
    /**
     * `agentSpeaksFor`: milliseconds since the agent began to speak, undefined during the user's turn. Returns true if
     * the agent must stop speaking.
     */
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
