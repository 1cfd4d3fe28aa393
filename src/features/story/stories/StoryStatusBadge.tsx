import { FormTag } from '@/ui/form/FormTag'

const STATES: Record<string, { text: string; color: string }> = {
  PUBLISHED: { text: '已发布', color: 'var(--mint)' },
  PENDING_REVIEW: { text: '审核中', color: 'var(--gold)' },
  REJECTED: { text: '未通过', color: 'var(--error)' },
}
const DRAFT = { text: '草稿', color: 'var(--rose)' }

/** Whether the story is a draft, in review or published. */
export const StoryStatusBadge = ({ status }: { status: string }) => <FormTag {...(STATES[status] ?? DRAFT)} />
