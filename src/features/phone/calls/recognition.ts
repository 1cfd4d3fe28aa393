import type { CallPhase } from './phases'

interface RecognitionInputs {
  /** Sends the wish to be recognised; false while there is no connection. */
  ask(): boolean
  isConnected(): boolean
  /** The call goes on and isn't muted. */
  isWanted(): boolean
  /** The agent is at work: then nobody has to listen. */
  isAgentsTurn(): boolean
  show(phase: CallPhase, status: string): void
  giveUp(message: string): void
}

const MOST_ERRORS = 2

/** Keeps the service listening to the user. It may be busy, silent or fail: then it is asked again. */
export function createRecognition(inputs: RecognitionInputs) {
  const { ask, isConnected, isWanted, isAgentsTurn, show, giveUp } = inputs
  let isReady = false
  let isPending = false
  let asked = 0
  let errors = 0
  let watchdog: ReturnType<typeof setTimeout> | undefined
  let retry: ReturnType<typeof setTimeout> | undefined

  function watch(milliseconds: number) {
    clearTimeout(watchdog)
    watchdog = setTimeout(() => {
      if (isReady || !isWanted()) return
      isPending = false
      start(true)
    }, milliseconds)
  }
  function tryLater(milliseconds: number, isTime = isWanted) {
    clearTimeout(retry)
    retry = setTimeout(() => isTime() && start(true), milliseconds)
  }

  function start(force = false) {
    if (!isWanted()) return
    if (!isConnected()) {
      show('connectingSocket', '通话通道未连接，正在等待重连…')
      return watch(1200)
    }
    if (isPending && !force) return
    isPending = true
    asked++
    if (!isReady) show('preparingAsr', asked > 1 ? '正在重新启动实时语音识别…' : '正在启动实时语音识别…')
    if (ask()) return watch(3000)
    isPending = false
    watch(800)
  }
  const rest = () => {
    clearTimeout(watchdog)
    clearTimeout(retry)
    isPending = false
    isReady = false
  }

  return {
    get isReady() {
      return isReady
    },
    start,
    rest,
    /** Somebody else has asked already. */
    expect() {
      if (isReady) return
      isPending = true
      watch(3000)
    },
    /** Asks unless that was done. */
    startOnce() {
      if (!isPending && !isReady) start()
    },
    waitFor(status: string) {
      if (!isWanted()) return
      isReady = false
      watch(5000)
      show('preparingAsr', status)
    },
    handleBusy() {
      isPending = false
      isReady = false
      if (!isWanted()) return
      show('preparingAsr', '上一轮正在收尾，正在重试实时识别…')
      tryLater(350, () => isWanted() && !isAgentsTurn())
    },
    handleReady() {
      clearTimeout(watchdog)
      clearTimeout(retry)
      isPending = false
      asked = 0
      errors = 0
      isReady = isWanted()
      return isReady
    },
    handleError(message: string) {
      rest()
      if (!isWanted()) return
      if (errors >= MOST_ERRORS) return giveUp(message || '多次尝试后仍无法启动识别，请点击重试')
      errors++
      show('preparingAsr', '识别连接超时，正在自动重连…')
      tryLater(600)
    },
  }
}
