import type { MicroChatMessage } from '@/shared/microChat/records/message'
import { isServerMessageId } from '@/shared/report/messageReport'
import type { IconName } from '@/ui/Icon'

export type MessageAction = 'select' | 'copy' | 'edit' | 'recall' | 'rollback' | 'delete' | 'report'

interface MenuItem {
  readonly action: MessageAction
  readonly label: string
  readonly icon: IconName
  readonly color: string
  readonly isFor?: (message: MicroChatMessage) => boolean
}

/** The message is still being sent or has failed, so its id is unknown to the service. */
export const isUnsent = ({ id, requestId }: MicroChatMessage) => requestId?.endsWith(id) === true

const isText = ({ messageType }: MicroChatMessage) => messageType === 'TEXT'

const ITEMS: readonly MenuItem[] = [
  { action: 'select', label: '多选分享', icon: 'checklist', color: '#8b63e2' },
  { action: 'copy', label: '复制', icon: 'content_copy', color: '#4f8da4' },
  {
    action: 'edit',
    label: '修改',
    icon: 'edit',
    color: '#07c160',
    isFor: (message) => isText(message) && !isUnsent(message),
  },
  {
    action: 'recall',
    label: '撤回',
    icon: 'undo',
    color: '#d99a35',
    isFor: (message) => message.isMine && !isUnsent(message),
  },
  {
    action: 'rollback',
    label: '回溯',
    icon: 'history',
    color: '#8b63e2',
    isFor: (message) => !message.isMine && isText(message),
  },
  {
    action: 'delete',
    label: '删除',
    icon: 'delete_outline',
    color: '#e85c66',
    isFor: (message) => !isUnsent(message) || ['FAILED', 'WAITING'].includes(message.sendStatus ?? ''),
  },
  {
    action: 'report',
    label: '举报',
    icon: 'outlined_flag',
    color: '#e85c66',
    isFor: ({ id, isMine, isSystemLike }) => !isMine && !isSystemLike && isServerMessageId(id),
  },
]

/** The menu items for a message. */
export const listMessageActions = (message: MicroChatMessage): MenuItem[] =>
  ITEMS.filter(({ isFor }) => !isFor || isFor(message))
