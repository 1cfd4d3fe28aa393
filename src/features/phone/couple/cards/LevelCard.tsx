import type { CSSProperties } from 'react'
import type { RomanceRelation } from '@/shared/microChat/records/romance'
import look from './card.module.css'
import styles from './LevelCard.module.css'

const NAMES: Readonly<Record<number, string>> = {
  1: '心动初识',
  2: '彼此靠近',
  3: '默契渐深',
  4: '亲密相伴',
  5: '坚定同行',
}

export function LevelCard({ relation }: { relation: RomanceRelation }) {
  const { level, intimacy, nextLevelAt, levelProgress } = relation
  const missing = Math.max(0, (nextLevelAt ?? 0) - Math.max(0, intimacy))
  return (
    <section className={`${look.card} ${styles.level}`}>
      <div className={styles.row}>
        <span className={styles.disc}>{level}</span>
        <div className={styles.words}>
          <strong>
            Lv.{level} · {NAMES[level] ?? '长久相守'}
          </strong>
          <span className={look.quiet}>
            {nextLevelAt === undefined ? '已达到当前最高等级' : `距离下一等级还差 ${missing} 亲密值`}
          </span>
        </div>
        <b className={styles.intimacy}>{intimacy}</b>
      </div>
      <div className={styles.track} style={{ '--share': levelProgress } as CSSProperties} />
    </section>
  )
}
