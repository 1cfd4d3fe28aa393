/*
 * Shows one of four views, depending on the state of the background video: a spinner, the progress
 * of a compression, a preview of the chosen file, or the current status with its actions. The
 * views hold no state of their own. Taps call the methods of the video object, whose state changes
 * then select the next view. The page's background picture is passed down as the cover, both for
 * the tiles and for the submission.
 */
import { useHolder } from '@/core/holders'
import { TextButton } from '@/ui/buttons'
import { FormMainButton, FormSecondaryButton } from '@/ui/form/FormButtons'
import { Icon, type IconName } from '@/ui/Icon'
import { LoopingBackgroundVideo } from '@/ui/media/LoopingBackgroundVideo'
import { LoopingClip } from '@/ui/media/LoopingClip'
import { Spinner } from '@/ui/Spinner'
import styles from './BackgroundVideoSection.module.css'
import type { BackgroundVideo, BackgroundVideoState } from './backgroundVideo'
import type { BackgroundVideoStatus } from './backgroundVideoStatus'
import { formatLength, inMegabytes } from './videoFiles'

interface SectionProps {
  video: BackgroundVideo
  /** The background picture of the user's page, which the video covers. */
  backgroundPictureUrl: string
}

/** The background video of the user's page. It is submitted separately from the form around it. */
export function BackgroundVideoSection({ video, backgroundPictureUrl }: SectionProps) {
  const state = useHolder(video.state)
  // A running compression comes before a chosen video, so picking a replacement hides the old
  // preview. Cancelling brings it back, because the chosen video is kept until the new one has
  // been compressed and checked. The progress is compared with undefined because it starts at 0.
  const { loading, compressing, chosen, status } = state
  // Loading ends after the first status request, even a failed one, and never starts again. Later
  // refreshes therefore keep the card on screen.
  if (loading)
    return (
      <section className={styles.loading}>
        <Spinner size={20} />
      </section>
    )
  return (
    <section className={styles.card} data-testid="background-video">
      <header className={styles.head}>
        <Icon name="movie" size={18} color="var(--accent-light)" />
        <h3>背景视频</h3>
        <span className={styles.quiet}>最大 {inMegabytes(status.maxBytes)}MB</span>
      </header>
      {compressing !== undefined ? (
        <CompressProgressView progress={compressing} onCancel={video.cancelCompressing} />
      ) : chosen ? (
        <PreviewView video={video} state={state} chosen={chosen} coverUrl={backgroundPictureUrl} />
      ) : (
        <StatusView video={video} state={state} coverUrl={backgroundPictureUrl} />
      )}
    </section>
  )
}

function CompressProgressView({ progress, onCancel }: { progress: number; onCancel: () => void }) {
  // Keeps the number within the range of the progress bar: 104 becomes 100 and -3 becomes 0.
  const percent = Math.min(100, Math.max(0, progress))
  return (
    <div className={styles.body}>
      <p className={styles.line}>
        <Icon name="compress" size={16} />
        正在压缩… {percent.toFixed(0)}%
      </p>
      <progress className={styles.progress} max={100} value={percent} aria-label="压缩进度" />
      <p className={styles.quiet}>压缩到 720p 可以大幅减小体积，画面在手机上看不出差别。</p>
      <TextButton label="取消" color="var(--text-secondary)" onTap={onCancel} />
    </div>
  )
}

/**
 * Written to the data-tone attribute of a line or caption, where the stylesheet can pick it up.
 */
type Tone = 'waiting' | 'failed' | 'live' | 'quiet'

/**
 * The first match wins, so news about a submitted video comes before the live one. With a live
 * video and another in review, the line speaks of the review, and the live video still gets its
 * own tile below.
 */
function describeStatus(status: BackgroundVideoStatus): { tone: Tone; icon: IconName; text: string } {
  if (status.pendingStatus === 'PENDING_REVIEW')
    return {
      tone: 'waiting',
      icon: 'hourglass_top',
      text: '审核中，通过后会自动替换。在此之前主页仍展示原来的背景。',
    }
  if (status.pendingStatus === 'REJECTED')
    return { tone: 'failed', icon: 'error_outline', text: '上一个视频未通过审核，主页保持原样，可以换一个再试。' }
  if (status.liveVideoUrl) return { tone: 'live', icon: 'check_circle', text: '背景视频已生效，正在主页循环播放。' }
  // This clause goes into the middle of the hint, between the advice to preview and the supported
  // formats.
  const end = status.reviewEnabled ? '确认无误再提交审核。' : '确认无误再提交，会立即生效。'
  return { tone: 'quiet', icon: 'info_outlined', text: `选好后可以先预览，${end}支持 mp4 / mov。` }
}

interface ViewProps {
  video: BackgroundVideo
  state: BackgroundVideoState
  coverUrl: string
}

/**
 * The tiles for the pending and the live video are independent, so both can be shown. Withdrawing
 * takes the place of removing while a review is pending, so a live video can't be removed from
 * here until that review is over or withdrawn. Choosing a video needs an eligible user, the other
 * two actions only that nothing else is running.
 */
function StatusView({ video, state: { status, busy }, coverUrl }: ViewProps) {
  // An empty pendingCoverUrl also falls back to the page's picture, as the fallback is made with
  // || and not with ??.
  const { liveVideoUrl, pendingVideoUrl, pendingCoverUrl, pendingStatus, eligible, ineligibleReasons } = status
  const { tone, icon, text } = describeStatus(status)
  const isWaiting = pendingStatus === 'PENDING_REVIEW'
  return (
    <div className={styles.body}>
      <p className={styles.line} data-tone={tone}>
        <Icon name={icon} size={16} />
        {text}
      </p>
      {!eligible && ineligibleReasons.length > 0 && (
        <div className={styles.reasons}>
          <b>暂时还不能上传背景视频</b>
          {ineligibleReasons.map((reason) => (
            <p key={reason}>· {reason}</p>
          ))}
        </div>
      )}
      {pendingVideoUrl && (
        <VideoTile
          label="待审核"
          tone="waiting"
          videoUrl={pendingVideoUrl}
          coverUrl={pendingCoverUrl || coverUrl}
          testId="bg-video-pending"
        />
      )}
      {liveVideoUrl && (
        <VideoTile
          label={pendingVideoUrl ? '当前生效（审核通过后被替换）' : '当前生效'}
          tone="live"
          videoUrl={liveVideoUrl}
          coverUrl={coverUrl}
          testId="bg-video-live"
        />
      )}
      <div className={styles.actions}>
        <FormSecondaryButton
          icon="video_library"
          label={liveVideoUrl ? '更换视频' : '选择视频'}
          onTap={eligible && !busy ? () => void video.pickVideo() : undefined}
        />
        {isWaiting ? (
          <TextButton label="撤回" onTap={busy ? undefined : () => void video.withdraw()} />
        ) : (
          liveVideoUrl && (
            <TextButton label="移除" color="var(--error)" onTap={busy ? undefined : () => void video.remove()} />
          )
        )}
      </div>
    </div>
  )
}

interface VideoTileProps {
  label: string
  tone: Tone
  videoUrl: string
  coverUrl: string
  testId: string
}

/**
 * The label and the tone are for the caption. The remaining props go to the player unchanged, so a
 * prop added to VideoTileProps reaches it too.
 */
const VideoTile = ({ label, tone, ...video }: VideoTileProps) => (
  <figure className={styles.tile}>
    <figcaption data-tone={tone}>{label}</figcaption>
    <LoopingBackgroundVideo {...video} className={styles.film} visibleThreshold={0.35} />
  </figure>
)

/**
 * Only a hint depends on this: a video of exactly 20 seconds shows none, one of 20.5 seconds does,
 * and both can be submitted.
 */
const LONG_SECONDS = 20

/**
 * The section renders the preview only when a video is chosen, so the type rules out undefined
 * here.
 */
interface PreviewProps extends ViewProps {
  chosen: NonNullable<BackgroundVideoState['chosen']>
}

function PreviewView({ video, state: { status, busy }, chosen, coverUrl }: PreviewProps) {
  // The preview is missing while a replacement is being opened. The box then stays empty at 16:9,
  // which keeps its place in the layout, and the length counts as 0, so the hint about long videos
  // is hidden. A ratio of 0 also gives 16:9.
  const { file, originalBytes, preview } = chosen
  const seconds = preview?.seconds ?? 0
  // Mentions the original size only if compression has helped: 3000 bytes reduced to 1000 show it,
  // an uncompressed file with equal sizes doesn't.
  const before = file.size < originalBytes ? `（原 ${inMegabytes(originalBytes)}MB）` : ''
  return (
    <div className={styles.body}>
      <div className={styles.preview} style={{ aspectRatio: preview?.ratio || 16 / 9 }}>
        {preview && <LoopingClip key={preview.address} address={preview.address} play />}
      </div>
      <p className={styles.quiet}>
        {inMegabytes(file.size)}MB{before} · {formatLength(seconds)}
      </p>
      {seconds > LONG_SECONDS && (
        <p className={styles.line} data-tone="waiting">
          <Icon name="timer" size={16} />
          时长偏长。主页背景会循环播放，10 秒左右的片段观感更好，也更省流量。
        </p>
      )}
      <p className={styles.quiet}>
        {status.reviewEnabled
          ? '提交后需要审核，通过才会替换主页背景。审核期间主页保持原样。'
          : '当前无需审核，提交后会立即替换主页背景。'}
      </p>
      <div className={styles.actions}>
        <FormMainButton
          icon="upload"
          label={status.reviewEnabled ? '提交审核' : '提交并生效'}
          busy={busy}
          onTap={() => void video.submit(coverUrl)}
        />
        <TextButton label="重选" onTap={busy ? undefined : () => void video.pickVideo()} />
        <TextButton label="取消" color="var(--text-secondary)" onTap={busy ? undefined : video.cancelPreview} />
      </div>
    </div>
  )
}
