/*
 * Takes a background video through upload, review and display. An upload waits in a map until a
 * status request finds its minute over; only then does an accepted one become the user's video. No
 * timer runs, so without a status request nothing changes.
 */
import { refuse } from '../../http/answers'
import type { Service } from '../../server'

const MOST_BYTES = 12 * 1024 * 1024
const REVIEW_TAKES = 60_000

/** A user's background video. A review passes after a minute, but a file with "拒绝" in its name is rejected. */
export default function addBackgroundVideo({ get, post, delete: remove, state, now }: Service) {
  // Keyed by user id, so a new upload replaces the one that was waiting or rejected.
  const pending = new Map<string, { url: string; coverUrl: string; isRejected: boolean; since: number }>()

  get('/user/background-video/status', ({ user }) => {
    const waiting = pending.get(user.id)
    const isDecided = waiting && now() - waiting.since >= REVIEW_TAKES
    if (isDecided && !waiting.isRejected) {
      user.backgroundVideoUrl = waiting.url
      pending.delete(user.id)
    }
    // Read again because an accepted video was just removed. Whatever is still here and decided
    // must be a rejected one, which stays until a new upload or a withdrawal.
    const open = pending.get(user.id)
    return {
      background_video_url: user.backgroundVideoUrl ?? '',
      pending_video_url: open?.url ?? '',
      pending_cover_url: open?.coverUrl ?? '',
      pending_status: open ? (isDecided ? 'REJECTED' : 'PENDING_REVIEW') : '',
      max_bytes: MOST_BYTES,
      review_enabled: true,
      eligibility: { eligible: true, reasons: [] },
    }
  })

  post('/user/background-video/upload', { body: { file: 'file', cover_url: 'text?' } }, ({ user, body }) => {
    const { file, cover_url: coverUrl = '' } = body
    if (!file.type.startsWith('video/')) throw refuse(400, '仅支持 mp4 / mov 视频')
    if (file.size > MOST_BYTES) throw refuse(400, '视频太大了，请选更短的片段')
    const url = `/media/uploads/${state.nextId()}.mp4`
    state.uploads.set(url, file)
    pending.set(user.id, { url, coverUrl, isRejected: file.name.includes('拒绝'), since: now() })
  })

  post('/user/background-video/withdraw', ({ user }) => {
    // delete returns false if there was no entry, which serves as the check.
    if (!pending.delete(user.id)) throw refuse(400, '没有正在审核的视频')
  })

  remove('/user/background-video/live', ({ user }) => {
    user.backgroundVideoUrl = undefined
  })
}
