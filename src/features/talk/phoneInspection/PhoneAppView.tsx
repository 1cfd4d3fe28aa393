import type { ReactNode } from 'react'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import type { PhonePlace } from './inspection'
import { CallList, ChatList, ChatThread } from './PhoneContacts'
import { CalendarList, DiaryList, FavoriteList, MusicList, NoteList, SearchList } from './PhonePapers'
import type { PhoneInspectionApp } from './phoneApps'
import styles from './phoneLists.module.css'
import type { PhoneSnapshot, SnapshotChat } from './phoneSnapshot'

const EMPTY: Record<PhoneInspectionApp, string> = {
  messages: '暂无消息记录',
  calls: '暂无通话记录',
  browser: '暂无浏览记录',
  notes: '暂无备忘录',
  calendar: '暂无日程',
  music: '暂无最近播放',
  diary: '暂无日记',
  favorites: '暂无收藏',
}

interface PhoneAppViewProps {
  snapshot: PhoneSnapshot
  place: PhonePlace
  onOpenChat: (chat: SnapshotChat) => void
}

/** The content of an app, or of one of its chats. */
export function PhoneAppView({ snapshot, place: { app = 'messages', chat }, onOpenChat }: PhoneAppViewProps) {
  const views: Record<PhoneInspectionApp, () => ReactNode> = {
    messages: () => <ChatList chats={snapshot.messages} onOpen={onOpenChat} />,
    calls: () => <CallList calls={snapshot.calls} />,
    browser: () => <SearchList searches={snapshot.browser} />,
    notes: () => <NoteList notes={snapshot.notes} />,
    calendar: () => <CalendarList events={snapshot.calendar} />,
    music: () => <MusicList songs={snapshot.music} />,
    diary: () => <DiaryList notes={snapshot.diary} />,
    favorites: () => <FavoriteList favorites={snapshot.favorites} />,
  }
  return (
    <ScrollArea key={chat ? 'chat' : app} className={styles.area}>
      {chat ? (
        <ChatThread chat={chat} />
      ) : snapshot[app].length > 0 ? (
        views[app]()
      ) : (
        <p className={styles.empty}>{EMPTY[app]}</p>
      )}
    </ScrollArea>
  )
}
