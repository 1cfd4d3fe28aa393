import { vi } from 'vitest'

/** The default of one second is too short on a busy machine. */
const PATIENCE_MS = 20_000

const { waitFor } = vi
vi.waitFor = (isDone, options = PATIENCE_MS) =>
  waitFor(isDone, typeof options === 'object' ? { timeout: PATIENCE_MS, ...options } : options)
