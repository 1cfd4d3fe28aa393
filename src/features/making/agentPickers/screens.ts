import { later, type Screens } from '@/core/router'

export default {
  '/backgroundMusicPage': later(() => import('./music/BackgroundMusicPage')),
  '/tagPage': later(() => import('./tags/TagPickerPage')),
  '/voicePage': later(() => import('./voice/VoiceMixPage')),
} satisfies Screens
