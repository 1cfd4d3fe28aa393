/*
 * Defines which apps the phone has and how each one looks. The names double as keys of the
 * snapshot, which ties the two together.
 */
import type { IconName } from '@/ui/Icon'
import type { PhoneSnapshot } from './phoneSnapshot'

export type PhoneInspectionApp =
  'messages' | 'calls' | 'browser' | 'notes' | 'calendar' | 'music' | 'diary' | 'favorites'

interface AppLook {
  readonly label: string
  readonly icon: IconName
  readonly color: string
}

/** In the order of the home screen. */
export const PHONE_APPS: Record<PhoneInspectionApp, AppLook> = {
  messages: { label: '消息', icon: 'chat_bubble', color: '#18a66d' },
  calls: { label: '通话', icon: 'phone', color: '#178f92' },
  browser: { label: '浏览器', icon: 'explore', color: '#3d83d5' },
  notes: { label: '备忘录', icon: 'edit_note', color: '#d99b36' },
  calendar: { label: '日历', icon: 'calendar_month', color: '#e86b62' },
  music: { label: '音乐', icon: 'music_note', color: '#7d63e8' },
  diary: { label: '日记', icon: 'menu_book', color: '#c45d82' },
  favorites: { label: '收藏', icon: 'bookmark', color: '#565964' },
}
/**
 * String keys like these keep the order in which they were written. `Object.keys` returns plain
 * strings, hence the cast.
 */
export const APP_NAMES = Object.keys(PHONE_APPS) as readonly PhoneInspectionApp[]

/**
 * Works because each app's name is also the name of a list in the snapshot; a new app needs such a
 * list.
 */
export const countIn = (snapshot: PhoneSnapshot, app: PhoneInspectionApp): number => snapshot[app].length
