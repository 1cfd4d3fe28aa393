import { useEffect, useState } from 'react'
import { apiErrorTextOr, isFailureTold } from '@/core/api'
import { useHolder } from '@/core/holders'
import { PrimaryButton } from '@/ui/buttons'
import { showToast } from '@/ui/feedback'
import { FormTextField } from '@/ui/form/FormTextField'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { countdownText } from '../records/figures'
import { BAG_CONDITIONS } from '../records/luckyBag'
import type { LiveRoom } from '../room/liveRoom'
import type { ShownBag } from '../room/luckyBag'
import { LuckyBagPicture } from '../view/LuckyBagPicture'
import { useSecond } from '../view/useSecond'
import styles from './LuckyBagSheet.module.css'

/** The sheet stays open this long after joining, so that the user can see the new state. */
const LINGER_MS = 450

interface LuckyBagSheetProps {
  room: LiveRoom
  opened: ShownBag
  onClose: () => void
}

function LuckyBagSheet({ room, opened, onClose }: LuckyBagSheetProps) {
  const shown = useHolder(room.bag.shown)
  const isOver = shown?.id !== opened.id
  const bag = isOver ? opened : shown
  // the result appears in the room behind the sheet, and only for a moment
  useEffect(() => {
    if (isOver) onClose()
  }, [isOver, onClose])
  const streamer = useHolder(room.state, (state) => state.room.name || '主播')
  const [command, setCommand] = useState('')
  const [isJoining, setJoining] = useState(false)
  const [error, setError] = useState('')
  const left = bag.drawAt - useSecond()
  const isDrawing = left < 0 || isOver
  const { coins, places, joinedCount, isJoined, needsCommand } = bag

  const join = async () => {
    const words = command.trim()
    if (isJoining || isJoined || isDrawing) return
    if (needsCommand && !words) return setError('先输入主播说的口令')
    setJoining(true)
    setError('')
    try {
      await room.bag.join(bag.id, needsCommand ? words : undefined)
      setTimeout(onClose, LINGER_MS)
    } catch (failure) {
      if (!isFailureTold(failure)) setError(apiErrorTextOr(failure, '参与失败，再试一次'))
    }
    setJoining(false)
  }
  const label = isJoined ? '已参与，等开奖' : isDrawing ? '正在开奖…' : needsCommand ? '发送口令参与' : '一键参与'
  const icon = BAG_CONDITIONS.find(({ value }) => value === bag.condition)?.icon ?? 'touch_app'
  return (
    <AppBottomSheet testId="lucky-bag-sheet">
      <div className={styles.sheet}>
        <span className={styles.picture}>
          <LuckyBagPicture size={110} />
        </span>
        <h2>
          {streamer}
          {bag.isFromStreamer ? ' 发的福袋' : '的作者送出的福袋'}
        </h2>
        <p className={styles.coins}>
          本轮福袋 <b>{coins}</b> 铜币
        </p>
        <p className={styles.state}>
          {places} 个名额，每人约 {Math.floor(coins / places)} 铜币 · {joinedCount} 人已参与 ·{' '}
          {isDrawing ? '开奖中' : `${countdownText(left)} 后开奖`}
        </p>
        <p className={styles.condition} data-joined={isJoined ? '' : undefined}>
          <Icon name={isJoined ? 'check_circle' : icon} size={18} />
          {bag.conditionText || '点一下就能参与'}
        </p>
        {needsCommand && (
          <div className={styles.command}>
            <FormTextField
              hint="输入口令"
              value={command}
              onChange={(words) => {
                setCommand(words)
                setError('')
              }}
              align="center"
              disabled={isJoined}
              onSubmit={() => void join()}
              testId="lucky-bag-command"
            />
          </div>
        )}
        <p className={styles.note}>中奖的铜币直接进你的钱包；名额没抽满或没人参与，剩下的铜币退回福袋池。</p>
        {error && (
          <p className={styles.error} role="alert">
            {error}
          </p>
        )}
        <PrimaryButton
          label={label}
          busy={isJoining}
          onTap={isJoined || isDrawing ? undefined : () => void join()}
          testId="lucky-bag-join"
        />
      </div>
    </AppBottomSheet>
  )
}

/** Authors can't join the bags in their own room. */
export async function openLuckyBag(room: LiveRoom): Promise<void> {
  const bag = room.bag.shown.get()
  if (!bag) return
  if (room.state.get().isAuthor) return showToast('作者不能领自己直播间的福袋')
  await showAppSheet(({ close }) => <LuckyBagSheet room={room} opened={bag} onClose={close} />)
}
