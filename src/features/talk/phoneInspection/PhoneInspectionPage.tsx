/*
 * Shows the generated phone of one agent and lets the user order a new one. The page creates a
 * single inspection object, which holds the task, the snapshot, the open place and any trouble,
 * and starts loading at once. The page, the banner and the body subscribe to its holders
 * themselves, so they follow the same state without passing it down. User actions go back through
 * that object: `openApp`, `openChat` and `goUp` change the place, while `generate` orders a
 * snapshot.
 */
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import { router, type ScreenProps, useBackGuard, usePageHolder } from '@/core/router'
import { isTaskActive } from '@/shared/paidTasks'
import { isFailureNews } from '@/shared/paidTasks/writtenPiece'
import { AiDisclosureLine } from '@/ui/aiMarks'
import { IconButton } from '@/ui/buttons'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { PageFrame } from '@/ui/PageFrame'
import { LoadErrorView, LoadingView } from '@/ui/states'
import { formatMonthDayTime } from '@/ui/text/times'
import { confirmSnapshot } from './confirmSnapshot'
import { InspectionBanner } from './InspectionBanner'
import { createInspection, type Inspection } from './inspection'
import { inspectionFailureText } from './inspectionTask'
import { PhoneAppView } from './PhoneAppView'
import { PhoneInspectionHome } from './PhoneInspectionHome'
import { PhoneInspectionIntro } from './PhoneInspectionIntro'
import styles from './PhoneInspectionPage.module.css'
import { PHONE_APPS } from './phoneApps'

export default function PhoneInspectionPage(props: ScreenProps<'/phoneInspection'>) {
  const { agentId, agentName, avatarUrl, resultId } = props
  // `hasSnapshot` and `confirm` look at `made` when they are called, not when they are defined.
  // `confirm` must therefore not run before `createInspection` has returned, because reading the
  // const earlier would throw. The late look also lets the sheet tell a refresh from a first
  // snapshot.
  const inspection = usePageHolder((page) => {
    const hasSnapshot = () => made.piece.get().value !== undefined
    const confirm = () => confirmSnapshot(agentName, hasSnapshot())
    const made = createInspection(page, { agentId, resultId, confirm })
    void made.refresh()
    return made
  })
  // `goUp` returns true if it closed a chat or an app, and the guard then answers false. On the
  // home screen nothing is left to close, and the guard answers true.
  useBackGuard(() => !inspection.goUp())
  const { app, chat } = useHolder(inspection.place)
  const { value: snapshot } = useHolder(inspection.piece)
  const isWriting = useIsWriting(inspection)

  // The chat is tested before the app, because an open chat has its app set too. An empty name in
  // the snapshot falls back to the name given to the screen.
  const findSubtitle = () => {
    if (chat) return chat.relation
    if (app) return snapshot?.agentName || agentName
    if (isWriting) return '后台生成中 · 可离开页面'
    return snapshot ? `${formatMonthDayTime(snapshot.createdAt)} 生成` : '剧情快照'
  }
  return (
    <div className={styles.page}>
      {snapshot && !app && (
        <div className={styles.backdrop}>
          <CachedImageView src={snapshot.avatarUrl.trim() || avatarUrl} eager />
        </div>
      )}
      <PageFrame
        className={styles.frame}
        title={chat?.contactName ?? (app ? PHONE_APPS[app].label : '查手机')}
        subtitle={findSubtitle()}
        actions={
          <>
            <IconButton
              icon="inventory_2"
              size={22}
              label="生成档案"
              onTap={() => void router.push('/generationArchive')}
            />
            {snapshot && !app && !isWriting && (
              <IconButton icon="refresh" size={22} label="刷新快照" onTap={() => void inspection.generate()} />
            )}
          </>
        }
        fixed
      >
        <AiDisclosureLine
          text="手机内容由人工智能虚构生成 · 角色并非真人"
          ground="rgb(255 255 255 / 8%)"
          testId="phone-inspection-ai-label"
        />
        {!app && <TaskBanner inspection={inspection} />}
        <PhoneBody inspection={inspection} agentName={agentName} avatarUrl={avatarUrl} isWriting={isWriting} />
      </PageFrame>
    </div>
  )
}

/** True from the order until the new snapshot has been loaded. */
function useIsWriting(inspection: Inspection): boolean {
  const { value: task, busy } = useHolder(inspection.task)
  const isReading = useHolder(inspection.isReading)
  // One of the three signs is enough. A finished task whose snapshot is still being read counts as
  // writing, which keeps the refresh button hidden until the result is there.
  return busy !== undefined || isReading || (task ? isTaskActive(task) : false)
}

function TaskBanner({ inspection }: { inspection: Inspection }) {
  const { value: task, busy } = useHolder(inspection.task)
  const { value: snapshot } = useHolder(inspection.piece)
  const trouble = useHolder(inspection.trouble)
  const isReading = useHolder(inspection.isReading)
  // if a finished snapshot couldn't be loaded, `PhoneBody` says so
  const refusal = trouble?.unreadId === undefined ? trouble?.text : undefined
  // A refusal of the latest order hides the failure of an earlier task, so that the banner speaks
  // about what the user did last.
  const failure = refusal ?? (task && isFailureNews(task, snapshot) ? inspectionFailureText(task) : undefined)
  const isActive = task && (isTaskActive(task) || isReading)
  if (busy === undefined && !isActive && !failure) return null
  // after a refusal nothing was started that could have failed
  const failureTitle = refusal === undefined ? '生成失败' : trouble?.isUnheard ? '结果未知' : '尚未开始生成'
  return <InspectionBanner status={task?.status} isSubmitting={busy !== undefined} {...{ failure, failureTitle }} />
}

interface PhoneBodyProps {
  inspection: Inspection
  agentName: string
  avatarUrl: string
  isWriting: boolean
}

function PhoneBody({ inspection, agentName, avatarUrl, isWriting }: PhoneBodyProps) {
  const { value: snapshot, error } = useHolder(inspection.piece)
  const { value: task, error: taskError } = useHolder(inspection.task)
  const trouble = useHolder(inspection.trouble)
  const isReady = useHolder(inspection.isReady)
  const place = useHolder(inspection.place)
  // Without this, the introduction with its offer to generate would appear before it is known
  // whether a snapshot exists.
  if (!isReady) return <LoadingView />

  const isUnread = trouble?.unreadId !== undefined
  // An error of the task counts only while no task is known. Once one has been read, a later
  // failure to ask for it doesn't turn the body into an error view.
  const loadError = error ?? (task === undefined ? taskError : undefined)
  const loadFailure = loadError ? apiErrorTextOr(loadError, '手机快照加载失败，请稍后重试') : undefined
  const failure = isUnread ? trouble.text : loadFailure
  // A finished snapshot that couldn't be loaded is retried on its own; other failures load
  // everything again.
  const retry = () => void (isUnread ? inspection.retry() : inspection.refresh())
  // An open app comes first and gets no `failure`, so a load error shows up only after going back
  // to the home screen.
  if (snapshot && place.app) return <PhoneAppView snapshot={snapshot} place={place} onOpenChat={inspection.openChat} />
  if (snapshot)
    return <PhoneInspectionHome snapshot={snapshot} failure={failure} onRetry={retry} onOpen={inspection.openApp} />
  if (failure) return <LoadErrorView title={failure} onRetry={retry} />
  return (
    <PhoneInspectionIntro
      agentName={agentName}
      avatarUrl={avatarUrl}
      isBusy={isWriting}
      onGenerate={() => void inspection.generate()}
    />
  )
}
