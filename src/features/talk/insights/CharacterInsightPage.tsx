/*
 * Shows a piece written about a character, or offers to order one. The page's holder is created
 * with the price question as its confirm callback and starts loading at once. Until it reports
 * that it is ready, only the loading view is visible. After that the header and the body watch the
 * same holder, while prices come from the shared pricing holder, so a change of price reaches
 * both.
 */
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import { router, type ScreenProps, usePage, usePageHolder } from '@/core/router'
import { isTaskActive } from '@/shared/paidTasks'
import { isFailureNews, writingPriceOf } from '@/shared/paidTasks/writtenPiece'
import { aiPricing } from '@/shared/pricing'
import { openRechargeIfAvailable } from '@/shared/recharge'
import type { InsightFeature } from '@/shared/records/kinds'
import { AiDisclosureLine } from '@/ui/aiMarks'
import { IconButton, PrimaryButton } from '@/ui/buttons'
import { PageFrame } from '@/ui/PageFrame'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { LoadingView } from '@/ui/states'
import styles from './CharacterInsightPage.module.css'
import {
  InsightErrorBanner,
  InsightHeader,
  InsightIntroCard,
  InsightStartButton,
  InsightTaskCard,
} from './InsightPieces'
import { InsightResultView } from './InsightViews'
import { FEATURE_WORDS, insightFailureText } from './insight'
import { createInsightPage, type InsightPageHolder } from './insightPage'

/**
 * Asks the user to accept the price and tells whether they did. The price is read once, before the
 * sheet opens, so the text and the button can't change while it is open.
 */
async function confirmPrice(feature: InsightFeature): Promise<boolean> {
  const { title, lines } = FEATURE_WORDS[feature]
  const { isFree, cost } = writingPriceOf(aiPricing.get(), feature)
  const answer = await showAppSheet<boolean>(
    ({ close }) => (
      <AppBottomSheet title={title} padding="0 20px 20px">
        <p className={styles.terms}>
          需至少有 {lines} 句聊天记录 · {isFree ? '本次免费' : `${cost} 能量`}
        </p>
        <PrimaryButton
          label={isFree ? '免费生成' : `确认消耗 ${cost} 能量`}
          testId="confirm-insight"
          onTap={() => close(true)}
        />
      </AppBottomSheet>
    ),
    { careful: true },
  )
  // Only the button closes the sheet with true. Whatever else the sheet resolves to when it is
  // dismissed counts as a refusal.
  return answer === true
}

export default function CharacterInsightPage(props: ScreenProps<'/characterInsight'>) {
  const { agentId, agentName, avatarUrl, resultId, feature } = props
  const page = usePage()
  // The first refresh isn't awaited: the page is drawn right away and follows the holder's state
  // from then on.
  const insight = usePageHolder((own) => {
    const confirm = () => confirmPrice(feature)
    const made = createInsightPage(own, { agentId, feature, resultId, confirm })
    void made.refresh()
    return made
  })
  // The tagline has three cases: closed, free, or a price. With a cost of 20 it reads "20 能量 / 次".
  const { isOpen, isFree, cost } = writingPriceOf(useHolder(aiPricing), feature)
  // The name and avatar stored with the result win over those the page was opened with. An empty
  // string in the result also falls back to the latter.
  const { value: result } = useHolder(insight.piece)
  const isReady = useHolder(insight.isReady)
  return (
    <PageFrame
      title={FEATURE_WORDS[feature].title}
      onRefresh={insight.refresh}
      actions={
        <>
          <IconButton
            icon="inventory_2"
            size={22}
            label="生成档案"
            onTap={() => void router.push('/generationArchive')}
          />
          <IconButton
            icon="account_balance_wallet"
            size={22}
            label="充值"
            onTap={() => void openRechargeIfAvailable(page)}
          />
        </>
      }
    >
      {isReady ? (
        <div className={styles.column}>
          <AiDisclosureLine text="以下内容由人工智能生成 · 角色并非真人" testId="character-insight-ai-label" />
          <InsightHeader
            feature={feature}
            name={result?.agentName || agentName}
            avatarUrl={result?.avatarUrl || avatarUrl}
            tagline={isOpen ? (isFree ? '首次免费' : `${cost} 能量 / 次`) : '暂未开放'}
          />
          <InsightBody insight={insight} feature={feature} />
        </div>
      ) : (
        <LoadingView />
      )}
    </PageFrame>
  )
}

/**
 * Chooses what to show in a fixed order. A load error without a result takes the whole body, then
 * comes a task in progress, and only then the result or the introduction, with a failure banner
 * above if there is one. The early returns must stay below the hooks, because React needs the same
 * hooks on each render.
 */
function InsightBody({ insight, feature }: { insight: InsightPageHolder; feature: InsightFeature }) {
  const { isOpen, isFree, cost } = writingPriceOf(useHolder(aiPricing), feature)
  const { value: result, error } = useHolder(insight.piece)
  const { value: task, busy, error: taskError } = useHolder(insight.task)
  const trouble = useHolder(insight.trouble)
  const isReading = useHolder(insight.isReading)
  // The holder leaves busy undefined when nothing is going on, so any other value, even an empty
  // one, blocks the start button.
  const isBusy = busy !== undefined
  const start = () => void insight.generate()

  // once there is a task, it shows its own state, so a failed check doesn't matter
  const loadError = error ?? (task === undefined ? taskError : undefined)
  // Retrying here only loads again. The failure banner further down calls the holder's retry
  // instead, so the two must not be swapped.
  const loadBanner = Boolean(loadError) && (
    <InsightErrorBanner
      message={apiErrorTextOr(loadError, '内容加载失败，请稍后重试')}
      onRetry={() => void insight.refresh()}
    />
  )
  // With a result at hand the error doesn't replace it, but is placed above it.
  if (loadBanner && !result) return loadBanner
  // The reading flag keeps the card in place after the task has ended. Without it the introduction
  // or the old result would appear for a moment before the new one arrives.
  if (task && (isTaskActive(task) || isReading)) return <InsightTaskCard feature={feature} task={task} />

  // Trouble reported by the holder takes precedence over a failed task. The failed task is
  // mentioned only if isFailureNews, which also gets the current result, says so.
  const failure = trouble?.text ?? (task && isFailureNews(task, result) ? insightFailureText(feature, task) : undefined)
  return (
    <>
      {loadBanner}
      {failure && <InsightErrorBanner message={failure} onRetry={() => void insight.retry()} />}
      {result ? (
        <>
          <InsightResultView feature={feature} result={result} />
          <InsightStartButton
            label={isFree ? `免费更新${FEATURE_WORDS[feature].noun}` : `消耗 ${cost} 能量重新生成`}
            isOpen={isOpen}
            isBusy={isBusy}
            onStart={start}
          />
        </>
      ) : (
        <InsightIntroCard feature={feature} isOpen={isOpen} isBusy={isBusy} onStart={start} />
      )}
    </>
  )
}
