/*
 * Opens a popup menu beside its button and runs the chosen entry on the page.
 */
import { useRef } from 'react'
import { IconButton } from '@/ui/buttons'
import { showPopupMenu } from '@/ui/sheets'
import type { ListPage } from '../listPage'

/**
 * Each value is the name of a ListPage method, because the choice is called as page[way](). A new
 * entry needs a method of that name.
 */
const WAYS = [
  { label: '添加好友', note: '添加新的智能体好友', value: 'addFriend', icon: 'person_add' },
  { label: '创建群聊', note: '创建智能体群聊', value: 'createGroup', icon: 'group_add' },
] as const

export function MoreButton({ page }: { page: ListPage }) {
  const place = useRef<HTMLSpanElement>(null)
  const open = async () => {
    const way = place.current && (await showPopupMenu<(typeof WAYS)[number]['value']>(place.current, WAYS))
    if (way) await page[way]()
  }
  return (
    <span ref={place}>
      <IconButton icon="add_circle_outline" label="更多操作" size={23} onTap={() => void open()} />
    </span>
  )
}
