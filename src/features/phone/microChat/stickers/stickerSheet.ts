import type { Sticker } from '@/shared/microChat/records/sticker'
import { showActionSheet } from '@/ui/sheets'

/** Lets the user choose an action for a sticker that they have made. */
export const chooseStickerAction = ({ name, favorite }: Sticker): Promise<'favorite' | 'delete' | undefined> =>
  showActionSheet<'favorite' | 'delete'>({
    title: name,
    actions: [
      { label: favorite ? '取消收藏' : '收藏表情', icon: favorite ? 'star' : 'star_border', value: 'favorite' },
      { label: '删除自定义表情', icon: 'delete_outline', value: 'delete', destructive: true },
    ],
  })
