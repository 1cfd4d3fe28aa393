/*
 * The start page of the time mail feature, with a fixed header above a scrollable mailbox. The
 * page creates one mailbox holder and draws from its state: home data if there are any, otherwise
 * a loading view or an error with a retry. Opening a letter or writing one goes through the
 * router, and the holder brings the list up to date afterwards.
 */
import { useHolder } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { MicroChatAiDisclosureLine } from '@/ui/aiMarks'
import { ActionButton, IconButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { PagedList, RefreshFailedBanner } from '@/ui/PagedList'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import type { TimeMailLetter } from '../letter'
import { MailPage } from '../look/MailPage'
import look from '../look/mailLook.module.css'
import type { TimeMailHome } from '../postOffice'
import { LetterCard } from './LetterCard'
import { MailboxBanner } from './MailboxBanner'
import { MailboxTabs } from './MailboxTabs'
import { createMailbox, type Mailbox } from './mailbox'
import styles from './PostOfficePage.module.css'
import { MailboxEmptyView, PostOfficeErrorView, PostOfficeLoadingView, SortingNote } from './states'

export default function PostOfficePage() {
  // The mailbox polls and watches other holders, so it is created once for the page, which also
  // ends those subscriptions, and not on each render.
  const mailbox = usePageHolder(createMailbox)
  const { value: home, loading, error } = useHolder(mailbox.home.state)
  // Hands over the loaded home data along with the route. They may still be undefined, because the
  // button in the header also works before the first answer.
  const write = () => void router.push('/simTimeMailCompose', { home })
  // Home data come first, even while loading or after an error: a failed refresh then adds a
  // banner to the known letters instead of replacing them. The full error view is left for the
  // case that there is nothing to show.
  const draw = () => {
    if (home) return <MailboxContent mailbox={mailbox} home={home} hasFailed={Boolean(error)} onWrite={write} />
    if (loading) return <PostOfficeLoadingView />
    return (
      <div className={look.alone}>
        <PostOfficeErrorView error={error} onRetry={() => void mailbox.reload()} />
      </div>
    )
  }
  return (
    <MailPage testId="post-office">
      <header className={styles.bar}>
        <IconButton icon="arrow_back_ios_new" size={20} label="返回微聊手机" onTap={leave} />
        <div className={styles.title}>
          <h1>时光邮局</h1>
          <p>有些话，慢一点抵达更好</p>
        </div>
        <ActionButton className={styles.write} label="写一封信" title="写一封信" testId="write-letter" onTap={write}>
          <Icon name="edit" size={20} />
        </ActionButton>
      </header>
      <MicroChatAiDisclosureLine text="内容由人工智能生成 · 角色并非真人" margin="0 16px 6px" />
      <main className={look.body}>
        <ScrollArea className={styles.content} onRefresh={mailbox.reload}>
          {draw()}
        </ScrollArea>
      </main>
    </MailPage>
  )
}

/** If the user came from a notification, there is no page below this one. */
const leave = () => (router.canPop() ? void router.back() : router.go('/simPhone'))

interface MailboxContentProps {
  mailbox: Mailbox
  home: TimeMailHome
  hasFailed: boolean
  onWrite: () => void
}

function MailboxContent({ mailbox, home, hasFailed, onWrite }: MailboxContentProps) {
  // The folder and the list have their own holders, so a switch of folders redraws this part
  // without the header.
  const folder = useHolder(mailbox.folder)
  const { error } = useHolder(mailbox.letters.state)
  // The known letter travels with the route, so the next page has something to start from. The id
  // is encoded because it is one segment of the path. The quiet refresh comes after the awaited
  // navigation, so changes made there, such as a withdrawal, reach the list and the counts.
  const open = async (letter: TimeMailLetter) => {
    await router.push(`/simTimeMailLetter/${encodeURIComponent(letter.id)}`, { letter })
    await mailbox.lookAgain()
  }
  return (
    <>
      {/* if the list has failed, too, it shows the error itself */}
      {hasFailed && !error && <RefreshFailedBanner onRetry={() => void mailbox.reload()} />}
      <MailboxBanner home={home} onWrite={onWrite} />
      <MailboxTabs folder={folder} home={home} onSelect={mailbox.switchFolder} />
      <PagedList
        list={mailbox.letters}
        loading={<SortingNote />}
        empty={<MailboxEmptyView folder={folder} onWrite={onWrite} />}
        failed={(failure, retry) => <PostOfficeErrorView error={failure} onRetry={retry} />}
        failedText="更多信件加载失败，点击重试"
      >
        {(letters) => (
          <ul className={styles.letters}>
            {letters.map((letter) => (
              <li key={letter.id}>
                <LetterCard letter={letter} folder={folder} onOpen={() => void open(letter)} />
              </li>
            ))}
          </ul>
        )}
      </PagedList>
    </>
  )
}
