/*
 * Keeps the state of the background video and runs the steps that change it. A picked file is
 * compressed, checked against the size limit and opened as a preview before it becomes the chosen
 * video, which a submission then uploads. Submitting, withdrawing and removing share one path that
 * allows a single change at a time, confirms it with the service and reloads the status. Each
 * preview holds an object URL that has to be released, and since the page can close during any
 * wait, the steps check that it is alive before they go on.
 */
import { stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject } from '@/core/json'
import type { Page } from '@/core/router'
import { pickFile } from '@/platform/pickFile'
import { changeSurely } from '@/shared/outbox'
import { showSnack, tellFailure } from '@/ui/feedback'
import { confirmInDialog } from '@/ui/sheets'
import { fetchBackgroundVideoStatus, removeLiveVideo, uploadBackgroundVideo, withdrawPendingVideo } from './api'
import { type BackgroundVideoStatus, readBackgroundVideoStatus, UNKNOWN_STATUS } from './backgroundVideoStatus'
import { compressForBackground, inMegabytes, openVideoPreview, type VideoPreview } from './videoFiles'

interface ChosenVideo {
  /**
   * The file that is uploaded: the compressed copy, or the picked file itself if compression gave
   * nothing smaller.
   */
  readonly file: File
  readonly originalBytes: number
  /** Undefined while another file is being opened to replace this one, and if that couldn't be played. */
  readonly preview: VideoPreview | undefined
}

export interface BackgroundVideoState {
  readonly loading: boolean
  /** A submission, withdrawal or removal is running. */
  readonly busy: boolean
  readonly status: BackgroundVideoStatus
  /** The progress from 0 to 100 while a video is being compressed. */
  readonly compressing: number | undefined
  readonly chosen: ChosenVideo | undefined
}

const confirm = (title: string, message: string, yes: string) =>
  confirmInDialog({ title, message, yes, destructive: true })

const TOOLS = {
  pickVideo: () => pickFile({ accept: 'video/*' }),
  compress: compressForBackground,
  openPreview: openVideoPreview,
  // The browser keeps the file behind an object URL available until the URL is revoked or the
  // document goes away.
  closePreview: ({ address }: VideoPreview) => URL.revokeObjectURL(address),
  confirm,
}

/** The background video of the user's page: lets the user choose, preview, submit, withdraw and remove it. */
export function createBackgroundVideo(page: Pick<Page, 'alive' | 'onClose'>, given: Partial<typeof TOOLS> = {}) {
  const tools = { ...TOOLS, ...given }
  const state = stateHolder<BackgroundVideoState>({
    loading: true,
    busy: false,
    status: UNKNOWN_STATUS,
    compressing: undefined,
    chosen: undefined,
  })
  /** Set while a video is being compressed. */
  let compressing: AbortController | undefined

  // Takes the preview out of the state before releasing it, so the state never offers a revoked
  // address. A second call finds no preview and does nothing.
  function closePreview() {
    const { chosen } = state.get()
    if (!chosen?.preview) return
    state.patch({ chosen: { ...chosen, preview: undefined } })
    tools.closePreview(chosen.preview)
  }
  const cancelPreview = () => {
    closePreview()
    state.patch({ chosen: undefined })
  }
  const cancelCompressing = () => compressing?.abort()
  page.onClose(closePreview)
  page.onClose(cancelCompressing)

  // If the request fails, the old status stays, and loading ends all the same so that the section
  // can be shown.
  async function loadStatus() {
    const data = asJsonObject(await fetchBackgroundVideoStatus().catch(() => undefined))
    if (data) state.set((old) => ({ ...old, status: readBackgroundVideoStatus(data, old.status) }))
    state.patch({ loading: false })
  }

  /** Returns undefined if the user has cancelled the compression. */
  async function makeSmaller(picked: File): Promise<File | undefined> {
    // Kept in a local constant, because the shared variable is cleared before the signal is read
    // at the end.
    const work = new AbortController()
    compressing = work
    state.patch({ compressing: 0 })
    const file = await tools.compress(picked, (percent) => state.patch({ compressing: percent }), work.signal)
    compressing = undefined
    state.patch({ compressing: undefined })
    // An aborted compression may still deliver a file, so the signal decides and not the result.
    return work.signal.aborted ? undefined : file
  }

  async function pickVideo() {
    const { eligible, ineligibleReasons } = state.get().status
    if (!eligible) return showSnack(ineligibleReasons[0] || '暂时还不能上传背景视频')
    if (compressing) return
    const picked = await tools.pickVideo()
    // Checked again after the wait for the picker: the page may have closed, or another pick may
    // have started compressing.
    if (!picked || !page.alive || compressing) return
    const file = await makeSmaller(picked)
    if (!file) return
    const { maxBytes } = state.get().status
    // The size is checked after the compression, so a picked file above the limit is accepted if
    // its copy fits. A file of exactly the limit passes.
    if (file.size > maxBytes) {
      const [size, limit] = [inMegabytes(file.size), inMegabytes(maxBytes)]
      const start = file === picked ? '这个视频有' : '压缩后仍有'
      return showSnack(`${start} ${size}MB，超过 ${limit}MB 上限，请选更短的片段`)
    }
    closePreview()
    const preview = await tools.openPreview(file).catch(() => undefined)
    // The closers of the page have already run by now, so this late preview has to be released
    // here.
    if (!page.alive) return preview && tools.closePreview(preview)
    if (!preview) return showSnack('这个视频无法播放，换一个试试')
    // Another pick may have finished while this one was being opened. Its preview would be
    // replaced below without being released.
    closePreview()
    state.patch({ chosen: { file, originalBytes: picked.size, preview } })
  }

  /** Sends a change. The result is also shown after the user has left the page. */
  async function change(
    send: () => Promise<void>,
    isDone: (now: BackgroundVideoStatus) => boolean,
    failure: string,
    done?: string,
  ): Promise<boolean> {
    if (state.get().busy) return false
    // Asks the service whether the change has taken effect, so that it can count as done even if
    // its answer was lost.
    const look = async () => {
      const data = asJsonObject(await fetchBackgroundVideoStatus()) ?? {}
      return isDone(readBackgroundVideoStatus(data, state.get().status))
    }
    // Set before the first wait, so a second tap already finds it and returns false.
    state.patch({ busy: true })
    try {
      await changeSurely(send, look)
      if (done) showSnack(done)
      // The reload is part of the busy time: the buttons become active again only after the new
      // status has been requested.
      if (page.alive) await loadStatus()
      return true
    } catch (error) {
      tellFailure(error, failure)
      return false
    } finally {
      state.patch({ busy: false })
    }
  }

  void loadStatus()
  return {
    state: state as Watchable<BackgroundVideoState>,
    pickVideo,
    cancelCompressing,
    cancelPreview,
    async submit(coverUrl: string) {
      const { chosen } = state.get()
      if (!chosen) return
      const { status: before } = state.get()
      // without a review, the video is used at once
      const place = before.reviewEnabled ? 'pendingVideoUrl' : 'liveVideoUrl'
      // A replaced video must have a new address: from "/a.mp4" to "/b.mp4" counts, an unchanged
      // "/a.mp4" is just the old video.
      const isThere = (now: BackgroundVideoStatus) => now[place] !== '' && now[place] !== before[place]
      const done = before.reviewEnabled ? '已提交审核，通过后会自动替换主页背景' : '背景视频已生效，正在主页循环播放'
      const send = () => uploadBackgroundVideo(chosen.file, coverUrl)
      // After a failure the chosen video and its preview stay, ready for another attempt.
      if (await change(send, isThere, '上传失败', done)) cancelPreview()
    },
    /** Call this before the page closes. A chosen video would be lost, so the user is asked. */
    async mayLeave(): Promise<boolean> {
      const { busy, chosen } = state.get()
      // A running change continues without the page and reports its result in a snack, so there is
      // nothing to ask. A compression counts as a choice that would be lost.
      if (busy || (!chosen && !compressing)) return true
      return (await tools.confirm('放弃背景视频？', '选好的视频还没有提交，离开后要重新选择。', '放弃')) === true
    },
    async withdraw() {
      const question = '撤回后这个视频不再进入审核，需要重新选择并提交。主页背景保持现在的样子不变。'
      if ((await tools.confirm('撤回审核', question, '撤回')) !== true) return
      await change(withdrawPendingVideo, (now) => now.pendingVideoUrl === '', '撤回失败', '已撤回')
    },
    async remove() {
      if ((await tools.confirm('移除背景视频', '移除后主页会回到静态背景图。', '移除')) !== true) return
      // No success message is given, so the reloaded status is what shows the user that the video
      // is gone.
      await change(removeLiveVideo, (now) => now.liveVideoUrl === '', '移除失败')
    },
  }
}

export type BackgroundVideo = ReturnType<typeof createBackgroundVideo>
