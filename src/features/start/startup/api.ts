import { apiGet, apiPost, encodePathSegment, raisingCall } from '@/core/api'
import { fetchEnergyOverview } from '@/shared/energy'

/** The requests that are sent at start, when the user returns to the app, and when the push socket connects. */
export const startupRequests = {
  fetchPendingUrgentNotice: () => raisingCall('紧急通知加载失败', apiGet('/notice/pendingUrgent')),
  confirmUrgentNotice: (noticeId: string) =>
    raisingCall('通知确认状态更新失败', apiPost('/notice/readBroadcast', { query: { notice_id: noticeId } })),
  fetchPendingProactiveNotices: () => raisingCall('主动消息通知加载失败', apiGet('/deziv/proactive/notices/pending')),
  confirmProactiveNotice: (noticeId: string) =>
    raisingCall('主动消息通知确认失败', apiPost(`/deziv/proactive/notices/${encodePathSegment(noticeId)}/ack`)),
  fetchAnnouncement: () => raisingCall('启动公告加载失败', apiGet('/app-config/announcement')),
  fetchEnergyOverview,
}
