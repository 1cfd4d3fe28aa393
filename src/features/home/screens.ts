/*
 * Maps the home route to its shell, loaded by dynamic import.
 */
import { later, type Screens } from '@/core/router'

export default {
  '/home': later(() => import('./HomeShell')),
} satisfies Screens
