import { type Answers, createAnswers } from './answers'
import type { BackGuard, Page } from './types'

/** The questions to ask before the back key leaves a page or closes an overlay. */
export interface Guards {
  add(guard: BackGuard): () => void
  /** Asks the newest guard first, until one refuses. A second press while a guard is still asking counts as refused. */
  ask(): Promise<boolean>
  readonly size: number
}

export function createGuards(onCount: () => void = () => {}): Guards {
  let guards: BackGuard[] = []
  let asking = false
  return {
    add(guard) {
      // Wrapped, so that the same function can be added twice and removed separately.
      const own = () => guard()
      guards = [...guards, own]
      onCount()
      return () => {
        guards = guards.filter((other) => other !== own)
        onCount()
      }
    },
    async ask() {
      if (asking) return false
      asking = true
      try {
        for (const guard of guards.toReversed()) if (!(await guard())) return false
        return true
      } finally {
        asking = false
      }
    },
    get size() {
      return guards.length
    },
  }
}

export interface PageScope {
  readonly page: Page
  /** The page's, or those of an overlay on it. */
  readonly guards: Guards
  readonly answers: Answers
}

export interface PageLife extends Page {
  readonly guards: Guards
  readonly answers: Answers
  /** The value of the page's React context. Always the same object. */
  readonly scope: PageScope
  end(): void
}

export function createPageLife(
  key: string,
  location: string,
  stack: { isTop(key: string): boolean; close(key: string, result: unknown): void; changed(): void },
): PageLife {
  let alive = true
  let place = location
  let listeners = new Set<() => void>()
  const newest = new Map<string, number>()
  const guards = createGuards(stack.changed)
  const answers = createAnswers()
  const life: PageLife = {
    key,
    get location() {
      return place
    },
    guards,
    answers,
    get scope() {
      return scope
    },
    get alive() {
      return alive
    },
    isCurrent: () => alive && stack.isTop(key),
    onClose(listener) {
      const own = () => listener()
      if (alive) listeners.add(own)
      else own()
      return () => listeners.delete(own)
    },
    latest(name = '') {
      const mine = (newest.get(name) ?? 0) + 1
      newest.set(name, mine)
      return () => alive && newest.get(name) === mine
    },
    onBack: guards.add,
    moveTo(next) {
      if (next === place) return
      place = next
      stack.changed()
    },
    close: (result) => stack.close(key, result),
    end() {
      if (!alive) return
      alive = false
      const leaving = listeners
      listeners = new Set()
      for (const listener of leaving) {
        try {
          listener()
        } catch (error) {
          console.error(error)
        }
      }
    },
  }
  const scope = { page: life, guards, answers }
  return life
}
