import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView } from '@/ui/states'

/** Shown where there is no screen for a location. */
export function UnbuiltPage({ title, message = '这个页面正在准备中' }: { title: string; message?: string }) {
  return (
    <PageFrame title={title}>
      <EmptyStateView icon="auto_awesome" title={title} message={message} />
    </PageFrame>
  )
}
