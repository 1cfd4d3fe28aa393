/*
 * Defines the apps of the desktop and the dock as constant lists, from which the types of an app
 * are derived. The tiles on the desktop show an entry's name, draw its icon and color and push its
 * location on the router, while the previews in the settings only draw it. The order of a list is
 * the order in which the previews show it.
 */
import type { AppLocation } from '@/core/router'
import type { IconName } from '@/ui/Icon'

interface PhoneApp {
  /** Also the name of its drawing, and its id in the saved order. */
  readonly id: string
  readonly name: string
  readonly icon: IconName
  /**
   * Reaches the style sheet of the icon as the variable `--app`.
   */
  readonly color: string
  readonly location: AppLocation
}

export const desktopApps = [
  { id: 'chat', name: '澜汀微聊', icon: 'chat_bubble', color: '#818cf8', location: '/dezIV' },
  { id: 'games', name: '游戏中心', icon: 'sports_esports', color: '#d97757', location: '/simGomokuCenter' },
  { id: 'date', name: '赴约', icon: 'place', color: '#ff806e', location: '/simDate' },
  { id: 'mail', name: '时光邮局', icon: 'mail', color: '#d77d9a', location: '/simTimeMail' },
  { id: 'store', name: '商店', icon: 'shopping_bag', color: '#a98bff', location: '/simMicroStore' },
  { id: 'wallet', name: '钱包', icon: 'account_balance_wallet', color: '#f4c76d', location: '/simMicroWallet' },
  { id: 'agents', name: '智能体管理', icon: 'smart_toy', color: '#81c0f8', location: '/simManageAgent' },
  { id: 'create', name: '创作中心', icon: 'draw', color: '#b181f8', location: '/simCreateQQ' },
  { id: 'persona', name: '全局人设', icon: 'face', color: '#4fa78d', location: '/globalSetting' },
  { id: 'themes', name: '主题', icon: 'palette', color: '#72d9ca', location: '/simPhoneThemes' },
  { id: 'settings', name: '设置', icon: 'settings', color: '#6f687a', location: '/simPhoneSettings' },
] as const satisfies readonly PhoneApp[]

/** The apps in the dock. The user can't move them. */
export const dockApps = [
  { id: 'phone', name: '电话', icon: 'call', color: '#22c55e', location: '/simPhoneDialer' },
  { id: 'sms', name: '短信', icon: 'sms', color: '#38bdf8', location: '/simPhoneSms' },
] as const satisfies readonly PhoneApp[]

/**
 * Derived from the list, so an id or location that isn't in it fails to compile.
 */
export type DesktopApp = (typeof desktopApps)[number]
export type DockApp = (typeof dockApps)[number]
