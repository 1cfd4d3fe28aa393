import type { FailedPageProps } from '@/core/router/PageStack'
import { PageFrame } from '@/ui/PageFrame'
import { LoadErrorView } from '@/ui/states'

/** In place of a page that could not be drawn, or whose code did not load. */
export function FailedPage({ retry, leave }: FailedPageProps) {
  return (
    <PageFrame onBack={leave}>
      <LoadErrorView title="页面打开失败" message="请检查网络后重试" onRetry={retry} />
    </PageFrame>
  )
}
