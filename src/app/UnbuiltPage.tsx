import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView } from '@/ui/states'

/** Stands in for a screen that is not there. */
export function UnbuiltPage({ title, message = '这个页面正在准备中' }: { title: string; message?: string }) {
  return (
    <PageFrame title={title}>
      <EmptyStateView icon="auto_awesome" title={title} message={message} />
    </PageFrame>
  )
}
