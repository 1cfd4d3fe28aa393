import { createStack } from './stack'
import type { Router } from './types'

/** The app's one stack of pages. Screens use it as `router`; only the app's root draws it. */
export const stack = createStack()

export const router = stack as Router

/** For callers without a page: waits up to two seconds until there is one to put a prompt on. */
export async function waitForNavigator(): Promise<boolean> {
  for (let attempt = 0; attempt < 8; attempt++) {
    if (stack.layers().length > 0) return true
    await new Promise((resolve) => setTimeout(resolve, 250))
  }
  return false
}
