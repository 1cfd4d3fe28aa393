/*
 * Maps the addresses of the picker pages to screens whose code loads on demand.
 */
import { lazyScreen, type Screens } from '@/core/router'

export default {
  '/backgroundMusicPage': lazyScreen(() => import('./music/BackgroundMusicPage')),
  '/tagPage': lazyScreen(() => import('./tags/TagPickerPage')),
  '/voicePage': lazyScreen(() => import('./voice/VoiceMixPage')),
} satisfies Screens
