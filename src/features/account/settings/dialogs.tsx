import type { CSSProperties } from 'react'
import { appVersion } from '@/core/appVersion'
import { type AppLocation, router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { Tappable } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { AppBottomSheet, showAppDialog, showAppSheet } from '@/ui/sheets'
import styles from './dialogs.module.css'

interface Confirmation {
  icon: IconName
  color: string
  title: string
  message: string
  confirmLabel: string
}

/** For actions that can't be undone. Returns true only if the user has tapped the confirming button. */
export async function askToConfirm({ icon, color, title, message, confirmLabel }: Confirmation): Promise<boolean> {
  const answer = await showAppDialog<boolean>(({ close }) => {
    const choose = (isSure: boolean) => () => {
      haptic(isSure ? 'heavy' : 'selection')
      close(isSure)
    }
    return (
      <section className={styles.card} style={{ '--tint': color } as CSSProperties}>
        <span className={styles.emblem}>
          <Icon name={icon} size={26} />
        </span>
        <h2>{title}</h2>
        <p>{message}</p>
        <div className={styles.choice}>
          <button type="button" className={styles.cancel} onClick={choose(false)}>
            取消
          </button>
          <button type="button" className={styles.confirm} onClick={choose(true)}>
            {confirmLabel}
          </button>
        </div>
      </section>
    )
  })
  return answer === true
}

const LINKS = [
  { icon: 'receipt_long_outlined', label: '用户协议', location: '/userAgreement' },
  { icon: 'shield_outlined', label: '隐私政策', location: '/privacyPolicy' },
] as const

/** The sheet closes before a link opens, so that the back key returns to the settings. */
export async function showAboutSheet(): Promise<void> {
  const location = await showAppSheet<AppLocation>(({ close }) => (
    <AppBottomSheet>
      <div className={styles.about}>
        <span className={styles.badge}>
          <Icon name="auto_awesome" size={34} />
        </span>
        <h2>澜汀</h2>
        <p className={styles.version}>Version {appVersion}</p>
        <p className={styles.description}>
          在这里创建智能体、体验角色对话与互动故事。账号、内容与虚拟资产规则以应用内协议和实际功能页面为准。
        </p>
        <div className={styles.links}>
          {LINKS.map(({ icon, label, location }) => (
            <Tappable key={location} className={styles.link} onTap={() => close(location)}>
              <Icon name={icon} size={22} />
              {label}
            </Tappable>
          ))}
        </div>
        <p className={styles.version}>© {new Date().getFullYear()} 澜汀</p>
      </div>
    </AppBottomSheet>
  ))
  if (location) void router.push(location)
}
