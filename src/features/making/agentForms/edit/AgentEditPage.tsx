import { useHolder } from '@/core/holders'
import { router, useBackGuard, usePage, usePageHolder } from '@/core/router'
import { openAgentChat } from '@/shared/agents'
import { checkReviewAfterCreate } from '@/shared/contentReview'
import { RestoredNotice } from '@/shared/restoredWork'
import { TextButton } from '@/ui/buttons'
import { showToast } from '@/ui/feedback'
import { FormMainButton } from '@/ui/form/FormButtons'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import { FormBody, FormBottomBar, FormPage } from '@/ui/form/FormPage'
import { LoadedForm } from '@/ui/form/LoadedForm'
import { ignoreEarlyPayment } from '@/ui/ignoreEarlyTaps'
import { askInDialog } from '@/ui/sheets'
import { AgentFormSections } from '../sections/AgentFormSections'
import { useChoices } from '../sections/useChoices'
import { createAgentEdit } from './editAgent'

const askAboutCommands = () =>
  askInDialog<'discard' | 'save'>({
    title: '指令改动还没保存',
    message: '指令可以单独保存，不会让智能体重新审核。',
    actions: [
      { label: '不保存', value: 'discard', quiet: true },
      { label: '保存指令', value: 'save', testId: 'edit-agent-save-commands-and-leave' },
    ],
  })

export default function AgentEditPage({ agentId }: { agentId: string }) {
  const page = usePage()
  const edit = usePageHolder((own) => createAgentEdit(own, agentId))
  const { phase, saving, errorText } = useHolder(edit.state)
  useChoices(edit.form, phase === 'ready')

  useBackGuard(async () => {
    if (edit.state.get().saving) return true
    if (edit.commands.isChanged()) {
      const choice = await askAboutCommands()
      if (!choice) return false
      if (choice === 'save') {
        const fault = await edit.saveCommands()
        showToast(fault ? `指令没保存成功：${fault}` : '指令已保存')
        // this replaces the message above, so it must also say that the commands are saved
        if (fault === undefined) edit.tellUnsaved('指令已保存，其他修改还没有保存，再打开时还在')
        return fault === undefined
      }
      edit.discardCommands()
    }
    edit.tellUnsaved()
    return true
  })

  const save = async () => {
    if (!(await edit.save())) return
    const onChat = () => void openAgentChat(agentId, undefined, { replace: true })
    const onEdit = () => void router.replace('/editAgent', agentId)
    await checkReviewAfterCreate(page, { agentId, onChat, onEdit })
    page.close(true)
  }
  // each save costs a new review of the agent
  const bottomBar = phase === 'ready' && (
    <div ref={ignoreEarlyPayment}>
      <FormBottomBar>
        <FormMainButton icon="save" label="保存修改" busy={saving} onTap={() => void save()} testId="edit-agent-save" />
      </FormBottomBar>
    </div>
  )
  return (
    <FormPage
      title="编辑智能体"
      testId="edit-agent"
      notice={phase === 'ready' && <RestoredNotice restored={edit.restored} what="修改" />}
      bottomBar={bottomBar}
    >
      <LoadedForm phase={phase} errorText={errorText} saving={saving} onRetry={() => void edit.load()}>
        <FormBody>
          <FormErrorBanner message={errorText}>
            <TextButton label="重试" onTap={() => void save()} />
          </FormErrorBanner>
          <AgentFormSections
            form={edit.form}
            existing={{ rules: edit.rules, commands: { known: edit.commands, save: edit.saveCommands } }}
          />
        </FormBody>
      </LoadedForm>
    </FormPage>
  )
}
