import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import type { TagEntry } from '@/shared/records/references'
import { Icon } from '@/ui/Icon'
import type { AgentForm } from '../agentForm'
import styles from './sections.module.css'

export function TagChips({ form }: { form: AgentForm }) {
  const tags = useHolder(form.draft, (draft) => draft.tags)
  const remove = ({ key }: TagEntry) => form.patch({ tags: form.draft.get().tags.filter((tag) => tag.key !== key) })
  const pickTags = () => void router.push('/tagPage', form.draft.get().tags)
  return (
    <div className={styles.chips}>
      {tags.map((tag) => (
        <span key={tag.key} className={styles.chip}>
          {tag.name}
          <button type="button" className={styles.remove} aria-label={`移除 ${tag.name}`} onClick={() => remove(tag)}>
            <Icon name="close" size={13} />
          </button>
        </span>
      ))}
      <button type="button" className={styles.chip} onClick={pickTags}>
        <Icon name="add" size={15} />
        添加标签
      </button>
    </div>
  )
}
