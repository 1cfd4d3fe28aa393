import { type ReactNode, useState } from 'react'
import { resolveMediaUrl } from '@/core/media/addresses'
import styles from './Banner.module.css'

/** A round picture, or the plain badge when there is none or it can't be loaded. */
export function BannerPicture(props: { url?: string; plain: ReactNode; corner?: ReactNode; outlined?: boolean }) {
  const [failed, setFailed] = useState(false)
  if (!props.url || failed) return props.plain
  return (
    <span className={styles.picture} data-outlined={props.outlined ? '' : undefined}>
      <img src={resolveMediaUrl(props.url)} alt="" draggable={false} onError={() => setFailed(true)} />
      {props.corner}
    </span>
  )
}
