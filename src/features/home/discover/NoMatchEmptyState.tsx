import { SecondaryButton } from '@/ui/buttons'
import { EmptyStateView } from '@/ui/states'

export const NoMatchEmptyState = ({ onReset }: { onReset: () => void }) => (
  <EmptyStateView icon="filter_alt_off" title="没有匹配当前条件的智能体" message="换个标签，或调整想看与不想看的内容。">
    <SecondaryButton label="重置筛选" icon="restart_alt" height={40} expand={false} onTap={onReset} />
  </EmptyStateView>
)
