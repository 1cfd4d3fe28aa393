import { SecondaryButton } from '@/ui/buttons'
import { EmptyStateView } from '@/ui/states'

/** On a small phone it would be below the screen, which then looks empty. */
function show(place: HTMLElement | null) {
  place?.scrollIntoView({ block: 'nearest' })
}

export const NoMatchEmptyState = ({ onReset }: { onReset: () => void }) => (
  <div ref={show}>
    <EmptyStateView
      icon="filter_alt_off"
      title="没有匹配当前条件的智能体"
      message="换个标签，或调整想看与不想看的内容。"
    >
      <SecondaryButton label="重置筛选" icon="restart_alt" height={40} expand={false} onTap={onReset} />
    </EmptyStateView>
  </div>
)
