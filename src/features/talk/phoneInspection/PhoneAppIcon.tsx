import { Icon } from '@/ui/Icon'
import styles from './PhoneAppIcon.module.css'
import { PHONE_APPS, type PhoneInspectionApp } from './phoneApps'

export const PhoneAppIcon = ({ app, size }: { app: PhoneInspectionApp; size: number }) => (
  <span className={styles.icon} style={{ width: size, height: size, backgroundColor: PHONE_APPS[app].color }}>
    <Icon name={PHONE_APPS[app].icon} size={Math.round(size * 0.48)} />
  </span>
)
