export type CallPhase =
  | 'starting'
  | 'connectingSocket'
  | 'preparingAsr'
  | 'listening'
  | 'hearingSpeech'
  | 'recognizing'
  | 'thinking'
  | 'synthesizing'
  | 'speaking'
  | 'paused'
  | 'ended'
  | 'error'

/** Whether the call is over. After an error, the user can start a new one. */
export const isOver = (phase: CallPhase) => phase === 'ended' || phase === 'error'

export const PHASE_LABELS: Readonly<Record<CallPhase, string>> = {
  starting: '正在连接',
  connectingSocket: '正在连接',
  preparingAsr: '准备实时识别',
  listening: '实时监听中',
  hearingSpeech: '正在实时识别',
  recognizing: '识别完成',
  thinking: '正在思考',
  synthesizing: '正在生成声音',
  speaking: '对方说话中',
  paused: '恢复监听',
  ended: '通话已结束',
  error: '重新连接识别',
}

/** "05:09". An hour is shown as "60:00". */
export function formatCallTime(seconds: number | undefined): string {
  if (seconds === undefined) return '--:--'
  const whole = Math.max(0, Math.floor(seconds))
  return [Math.floor(whole / 60), whole % 60].map((part) => String(part).padStart(2, '0')).join(':')
}
