import { useHolder } from '@/core/holders'
import { router, useBackGuard, usePage, usePageHolder } from '@/core/router'
import { openAgentChat } from '@/shared/agents'
import { checkReviewAfterCreate } from '@/shared/contentReview'
import { RestoredNotice } from '@/shared/restoredWork'
import { mustWaitForSending, showToast } from '@/ui/feedback'
import { FormMainButton } from '@/ui/form/FormButtons'
import { FormBody, FormBottomBar, FormPage } from '@/ui/form/FormPage'
import { Spinner } from '@/ui/Spinner'
import { askInDialog } from '@/ui/sheets'
import { LoadErrorView } from '@/ui/states'
import { AgentFormSections } from '../sections/AgentFormSections'
import styles from '../sections/sections.module.css'
import { useChoices } from '../sections/useChoices'
import { createAgentCreation } from './createAgent'

const askAboutDraft = () =>
  askInDialog<'cancel' | 'discard' | 'save'>({
    title: '保存为草稿？',
    message: '当前编辑内容还没有保存，是否保存为草稿，方便下次继续编辑？',
    dismissible: 'back',
    actions: [
      { label: '取消', value: 'cancel', quiet: true },
      { label: '不保存', value: 'discard', destructive: true },
      { label: '保存草稿', value: 'save' },
    ],
  })

export default function CreateAgentPage({ draftId }: { draftId: string | undefined }) {
  const page = usePage()
  const creation = usePageHolder((own) => createAgentCreation(own, draftId))
  const { loadingDraft, loadFailure, savingDraft, submitting, missing } = useHolder(creation.state)
  useChoices(creation.form, !loadingDraft)

  useBackGuard(async () => {
    const { savingDraft: isSaving, submitting: isSubmitting } = creation.state.get()
    if (!creation.hasUnsavedChanges()) return true
    // otherwise the user could come back and create the same agent again
    if (mustWaitForSending(isSaving || isSubmitting)) return false
    const choice = await askAboutDraft()
    if (choice === 'discard') creation.forget()
    if (choice !== 'save') return choice === 'discard'
    if (!(await creation.saveDraft())) return false
    showToast('草稿已保存')
    return true
  })

  const publish = async () => {
    const agentId = await creation.publish()
    if (agentId === undefined) return
    const onChat = () => void openAgentChat(agentId, undefined, { replace: true })
    const onEdit = () => void router.replace('/editAgent', agentId)
    if (agentId) await checkReviewAfterCreate(page, { agentId, onChat, onEdit })
    page.close(true)
  }
  if (loadFailure)
    return (
      <FormPage title="创建智能体" testId="create-agent">
        <LoadErrorView
          title="草稿加载失败"
          message={loadFailure}
          retryLabel="重试"
          onRetry={() => void creation.load()}
        />
      </FormPage>
    )
  return (
    <FormPage
      title="创建智能体"
      testId="create-agent"
      notice={<RestoredNotice restored={creation.restored} />}
      bottomBar={
        <FormBottomBar>
          <FormMainButton
            icon="auto_awesome"
            label="创建智能体"
            busy={submitting}
            onTap={() => void publish()}
            testId="create-agent-submit"
          />
        </FormBottomBar>
      }
    >
      {/* text that is typed now wouldn't be sent */}
      <div className={styles.inside} inert={submitting || savingDraft || loadingDraft}>
        <FormBody goTo={missing}>
          <AgentFormSections form={creation.form} />
        </FormBody>
      </div>
      {(loadingDraft || savingDraft) && (
        <div className={styles.cover} data-solid={loadingDraft}>
          <Spinner />
        </div>
      )}
    </FormPage>
  )
}
