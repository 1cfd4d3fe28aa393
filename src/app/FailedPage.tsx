import type { FailedPageProps } from '@/core/router/PageStack'
import { IconButton } from '@/ui/buttons'
import { LoadErrorView } from '@/ui/states'

/** In place of a page that could not be drawn, or whose code did not load. */
export function FailedPage({ retry, leave }: FailedPageProps) {
  return (
    <main>
      <IconButton icon="arrow_back_ios_new" label="返回" onTap={leave} />
      <LoadErrorView title="页面打开失败" message="请检查网络后重试" onRetry={retry} />
    </main>
  )
}
