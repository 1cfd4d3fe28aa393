import { router } from '@/core/router'
import { IconButton } from '@/ui/buttons'
import { EmptyStateView } from '@/ui/states'

/** Stands in for a screen that is not there. */
export function UnbuiltPage({ title }: { title: string }) {
  return (
    <main>
      <IconButton icon="arrow_back_ios_new" label="返回" onTap={() => void router.back()} />
      <EmptyStateView icon="auto_awesome" title={title} message="这里还没有内容" />
    </main>
  )
}
