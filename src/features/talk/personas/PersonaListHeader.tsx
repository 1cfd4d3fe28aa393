import { IconButton } from '@/ui/buttons'
import { IconTile } from '@/ui/IconTile'
import styles from './PersonaListHeader.module.css'
import { type Persona, titleOf } from './persona'

interface PersonaListHeaderProps {
  active: Persona
  count: number
  /** Undefined while a persona is being changed. */
  onAdd?: () => void
}

/** Shows which persona the user has at the moment. */
export const PersonaListHeader = ({ active, count, onAdd }: PersonaListHeaderProps) => (
  <section className={styles.card}>
    <IconTile icon="badge" size={46} />
    <div className={styles.words}>
      <p className={styles.title}>正在使用 · {titleOf(active)}</p>
      <p className={styles.count}>共 {count} 份人设 · 用于所有聊天模式的后续回复</p>
    </div>
    <IconButton icon="add" label="新增人设" color="var(--accent-light)" onTap={onAdd} />
  </section>
)
