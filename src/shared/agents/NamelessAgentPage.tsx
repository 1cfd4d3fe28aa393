import { router } from '@/core/router'
import { SecondaryButton } from '@/ui/buttons'
import { PageFrame } from '@/ui/PageFrame'
import { EmptyStateView } from '@/ui/states'

/** Shown instead of an agent's page if the address doesn't name an agent. Only typed addresses lead here. */
export const NamelessAgentPage = ({ title }: { title: string }) => (
  <PageFrame title={title}>
    <EmptyStateView icon="cloud_off" title="加载失败" message="缺少 model_id">
      <SecondaryButton label="返回" height={40} expand={false} onTap={() => void router.back()} />
    </EmptyStateView>
  </PageFrame>
)
