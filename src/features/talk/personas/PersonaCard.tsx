import { IconButton, Tappable } from '@/ui/buttons'
import { FormTag } from '@/ui/form/FormTag'
import { Spinner } from '@/ui/Spinner'
import styles from './PersonaCard.module.css'
import { type Persona, personaInitial, personaSummary } from './persona'

interface PersonaCardProps {
  persona: Persona
  /** This persona is being saved, deleted or chosen. */
  busy: boolean
  /** This or another persona is being changed. */
  disabled: boolean
  onChoose: () => void
  onEdit: () => void
  onRemove: () => void
}

export function PersonaCard({ persona, busy, disabled, onChoose, onEdit, onRemove }: PersonaCardProps) {
  const { title, isActive } = persona
  return (
    <li className={styles.card} data-active={isActive ? '' : undefined} data-testid={`persona-${persona.id}`}>
      <Tappable className={styles.main} onTap={disabled ? undefined : onChoose}>
        <span className={styles.badge}>{busy ? <Spinner size={18} /> : personaInitial(persona)}</span>
        <span className={styles.words}>
          <span className={styles.head}>
            <strong className={styles.title}>{title}</strong>
            {isActive && <FormTag text="当前" />}
          </span>
          <span className={styles.summary}>{personaSummary(persona)}</span>
        </span>
      </Tappable>
      <IconButton icon="edit" size={20} label="编辑" onTap={disabled ? undefined : onEdit} />
      <IconButton icon="delete_outline" size={20} label="删除" onTap={disabled ? undefined : onRemove} />
    </li>
  )
}
