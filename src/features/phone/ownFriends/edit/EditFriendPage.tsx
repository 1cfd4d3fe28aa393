import { useHolder } from '@/core/holders'
import { router, type ScreenProps, useBackGuard, usePage, usePageHolder } from '@/core/router'
import { checkReviewAfterCreate } from '@/shared/contentReview'
import { RestoredNotice } from '@/shared/restoredWork'
import { FormBody, FormPage } from '@/ui/form/FormPage'
import { LoadErrorView, LoadingView } from '@/ui/states'
import { hasBasics } from '../form/draftChecks'
import { FriendAgentSections } from '../form/FriendAgentSections'
import styles from '../form/form.module.css'
import { mayLeave } from '../form/mayLeave'
import { SaveButton } from '../form/SaveButton'
import look from '../look.module.css'
import { createFriendEdit } from './editFriend'

export default function EditFriendPage({ agentId = '' }: ScreenProps<'/dezIVEdit'>) {
  const page = usePage()
  const edit = usePageHolder((own) => createFriendEdit(own, agentId))
  const { form } = edit
  const { phase, saving, errorText } = useHolder(edit.state)
  const isPicking = useHolder(form.picking)
  const faulty = useHolder(form.faulty)
  const isComplete = useHolder(form.texts, hasBasics)
  useBackGuard(() => mayLeave(form, () => edit.state.get().saving))

  const save = async () => {
    const saved = await edit.save()
    if (!saved) return
    const onEdit = () => void router.replace('/dezIVEdit', saved.agentId)
    await checkReviewAfterCreate(page, { agentId: saved.agentId, kind: 'SIM_QQ', onEdit })
    if (!page.alive) return
    if (router.canPop()) page.close(saved)
    else router.replace('/simManageAgent')
  }
  return (
    <FormPage
      title="编辑智能体"
      className={look.look}
      testId="edit-friend-form"
      actions={
        phase === 'ready' && (
          <SaveButton label="保存" busy={saving} onTap={isComplete && !isPicking ? () => void save() : undefined} />
        )
      }
      notice={<RestoredNotice restored={edit.restored} />}
    >
      {phase === 'ready' ? (
        <div className={styles.inside} inert={saving}>
          <FormBody goTo={faulty}>
            <FriendAgentSections form={form} title="编辑你的专属智能体" hint="修改资料后保存，未更换图片不会重新上传" />
          </FormBody>
        </div>
      ) : phase === 'failed' ? (
        <LoadErrorView message={errorText} onRetry={() => void edit.load()} />
      ) : (
        <LoadingView />
      )}
    </FormPage>
  )
}
