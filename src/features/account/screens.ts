/*
 * Maps `/setting` to a module loaded by dynamic import.
 */
import { later, type Screens } from '@/core/router'

export default {
  '/setting': later(() => import('./AccountList')),
} satisfies Screens
