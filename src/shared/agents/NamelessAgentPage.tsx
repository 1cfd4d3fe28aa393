import { router } from '@/core/router'
import { SecondaryButton } from '@/ui/buttons'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView } from '@/ui/states'

/** In place of an agent's page whose address doesn't say which agent: only typed addresses lead here. */
export const NamelessAgentPage = ({ title }: { title: string }) => (
  <PageFrame title={title}>
    <EmptyStateView icon="cloud_off" title="加载失败" message="缺少 model_id">
      <SecondaryButton label="返回" height={40} expand={false} onTap={() => void router.back()} />
    </EmptyStateView>
  </PageFrame>
)
