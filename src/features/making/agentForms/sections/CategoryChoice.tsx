import { useHolder, useLoaded } from '@/core/holders'
import { SecondaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import type { AgentForm } from '../agentForm'
import { openAddCategoryDialog } from '../create/AddCategoryDialog'
import styles from './sections.module.css'

/** The agent's category in the square. For a new agent, the user may propose one. */
export function CategoryChoice({ form, mayPropose }: { form: AgentForm; mayPropose: boolean }) {
  const { value: categories, error } = useLoaded(form.categories)
  const chosen = useHolder(form.draft, (draft) => draft.categoryId)
  if (!categories)
    return error ? (
      <SecondaryButton
        icon="refresh"
        label="获取分类失败，点这里重试"
        height={42}
        onTap={() => void form.categories.refresh()}
      />
    ) : (
      <Spinner size={20} />
    )
  return (
    <div className={styles.chips}>
      {categories.map(({ id, name, pending }) => (
        <button
          key={id}
          type="button"
          className={styles.chip}
          aria-pressed={id === chosen}
          data-testid={`category-${id}`}
          onClick={() => form.patch({ categoryId: id })}
        >
          {name}
          {pending && <small>审核中</small>}
        </button>
      ))}
      {mayPropose && (
        <button type="button" className={styles.chip} onClick={() => void openAddCategoryDialog(form)}>
          <Icon name="add" size={15} />
          新增分类
        </button>
      )}
    </div>
  )
}
