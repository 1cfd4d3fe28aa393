/*
 * Shows a preview of an agent's poster and saves or shares it as a file. The picture is requested
 * once, and its promise serves both the preview and the file, which is painted anew instead of
 * being copied from the preview. Both buttons go through the same function, which closes the sheet
 * after a success and keeps it open after a failure.
 */
import { useEffect, useRef, useState } from 'react'
import { savePicture } from '@/platform/share'
import type { AgentCard } from '@/shared/agents'
import { loadPicture, pictureInTime, shareOrSave } from '@/shared/posters/posterFile'
import { ActionButton } from '@/ui/buttons'
import { showSnack, tellFailure } from '@/ui/feedback'
import { Icon, type IconName } from '@/ui/Icon'
import { Painting } from '@/ui/painters/Painting'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import styles from './AgentPosterSheet.module.css'
import { paintAgentPoster } from './paintAgentPoster'
import { makePosterFile } from './posterFile'

export const openCardShareSheet = (card: AgentCard) =>
  showAppSheet(({ close }) => <AgentPosterSheet card={card} onDone={() => close()} />, { heightShare: 0.88 })

interface AgentPosterSheetProps {
  card: AgentCard
  onDone: () => void
}

function AgentPosterSheet({ card, onDone }: AgentPosterSheetProps) {
  // The initializer runs on the first render only, so later renders reuse the same promise and
  // don't load the picture again.
  const [loading] = useState(() => loadPicture(card.avatarUrl))
  const [picture, setPicture] = useState<HTMLImageElement>()
  const [isBusy, setBusy] = useState(false)
  // A ref, because callbacks that finish late need the present value, not the one from their own
  // render.
  const isShown = useRef(false)

  useEffect(() => {
    // Set here and not just as the initial value, so that it is true again if React repeats the
    // effect after a cleanup.
    isShown.current = true
    void loading.then((loaded) => isShown.current && setPicture(loaded))
    return () => {
      isShown.current = false
    }
  }, [loading])

  // `failure` is put before the error text; without `success` the sheet closes silently.
  async function run(failure: string, handOver: (file: File) => Promise<void>, success?: string) {
    setBusy(true)
    try {
      await handOver(await makePosterFile(card, await pictureInTime(loading)))
      // If the sheet was closed meanwhile, the file has still been handed over, but onDone must
      // not run again and no message appears.
      if (!isShown.current) return
      onDone()
      if (success) showSnack(success, { color: card.backgroundColor })
    } catch (error) {
      if (isShown.current) tellFailure(error, '请稍后重试', (text) => showSnack(`${failure}: ${text}`, { error: true }))
    } finally {
      if (isShown.current) setBusy(false)
    }
  }
  return (
    <AppBottomSheet
      title="分享海报"
      padding="0 32px 20px"
      testId="poster-sheet"
      footer={
        <>
          <PosterActionButton
            icon="download"
            label="保存图片"
            color="rgb(255 255 255 / 10%)"
            busy={isBusy}
            onTap={() => run('保存失败', (file) => savePicture(file, '澜汀'), '海报已保存')}
          />
          <PosterActionButton
            icon="share"
            label="分享好友"
            color={card.backgroundColor}
            busy={isBusy}
            onTap={() => run('分享失败', (file) => shareOrSave(file, `来「澜汀」和 ${card.agentName} 聊天吧！`))}
          />
        </>
      }
    >
      <div className={styles.poster} role="img" aria-label={`${card.agentName}的海报`}>
        <Painting paint={paintAgentPoster} inputs={{ card, picture }} />
      </div>
    </AppBottomSheet>
  )
}

interface PosterActionButtonProps {
  icon: IconName
  label: string
  color: string
  /**
   * Both buttons get the same flag, so one is marked busy while the other's action runs.
   */
  busy: boolean
  onTap: () => void
}

const PosterActionButton = ({ icon, label, color, busy, onTap }: PosterActionButtonProps) => (
  <ActionButton label={label} busy={busy} className={styles.action} style={{ background: color }} onTap={onTap}>
    <Icon name={icon} size={19} />
    <span>{label}</span>
  </ActionButton>
)
