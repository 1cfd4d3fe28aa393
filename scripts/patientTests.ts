import { vi } from 'vitest'

/** A second is too little where everybody wants the processor. */
const PATIENCE_MS = 20_000

const { waitFor } = vi
vi.waitFor = (isDone, options = PATIENCE_MS) =>
  waitFor(isDone, typeof options === 'object' ? { timeout: PATIENCE_MS, ...options } : options)
