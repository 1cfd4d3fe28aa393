/*
 * Lets the user fill in a new agent, store it as a draft and create it. The form and both requests
 * belong to `creation`; the page turns its state into buttons, notices and a locked form. After a
 * creation, the review check comes first, and only then does the page give way to another.
 */
import { useHolder } from '@/core/holders'
import { router, useBackGuard, usePage, usePageHolder } from '@/core/router'
import { checkReviewAfterCreate } from '@/shared/contentReview'
import { RestoredNotice } from '@/shared/restoredWork'
import { TextButton } from '@/ui/buttons'
import { FormBody, FormPage } from '@/ui/form/FormPage'
import { Icon } from '@/ui/Icon'
import { LoadingView } from '@/ui/states'
import { FriendAgentSections } from '../form/FriendAgentSections'
import styles from '../form/form.module.css'
import { mayLeave } from '../form/mayLeave'
import { SaveButton } from '../form/SaveButton'
import look from '../look.module.css'
import { createFriendCreation } from './createFriend'

export default function CreateFriendPage() {
  const page = usePage()
  const creation = usePageHolder((own) => createFriendCreation(own))
  const { form } = creation
  const { loading, savingDraft, submitting, isDraftMissing } = useHolder(creation.state)
  const isPicking = useHolder(form.picking)
  const faulty = useHolder(form.faulty)
  // Reads the state when the guard asks, not the values of the last render, so that a save or
  // creation that has just begun counts as well.
  useBackGuard(() => mayLeave(form, () => creation.state.get().savingDraft || creation.state.get().submitting))

  const create = async () => {
    const made = await creation.create()
    // Nothing was created, so the form stays open with what the user wrote.
    if (!made) return
    const { agentId } = made
    const onEdit = () => void router.replace('/dezIVEdit', agentId)
    // The id can be empty if the service's answer didn't contain it. There is nothing to check
    // then, and the page closes without showing the new agent.
    if (agentId) await checkReviewAfterCreate(page, { agentId, kind: 'SIM_QQ', onEdit })
    // The page may have closed while the check was awaited. Navigating now would replace whatever
    // the user is looking at.
    if (!page.alive) return
    // `replace` takes the form out of the way, so going back from the new agent doesn't lead to a
    // form that was already sent. Otherwise the page closes with `made` as its result, or, with no
    // page beneath it, gives way to the list of agents.
    if (agentId && page.isCurrent()) router.replace('/dezIVFriendInfo', agentId)
    // if the user has opened another page meanwhile, it stays open
    else if (router.canPop()) page.close(made)
    else router.replace('/simManageAgent')
  }
  // Shared by both buttons, so a draft can't be saved during a creation or the other way round.
  // Neither button has an action while the form is loading or something is being picked for it.
  const canSave = !loading && !savingDraft && !submitting && !isPicking
  return (
    <FormPage
      title="创建智能体"
      className={look.look}
      testId="create-friend-form"
      actions={
        <>
          <TextButton
            label="存草稿"
            icon="save"
            color="var(--text-secondary)"
            busy={savingDraft}
            onTap={canSave ? () => void creation.saveDraft() : undefined}
            testId="create-friend-draft"
          />
          <SaveButton label="创建" busy={submitting} onTap={canSave ? () => void create() : undefined} />
        </>
      }
      notice={
        <>
          <RestoredNotice restored={creation.restored} />
          {isDraftMissing && !loading && (
            <div className={styles.notice} role="status">
              <Icon name="cloud_off" size={16} />
              <span>上次保存的草稿没能加载</span>
              <TextButton label="重新加载" height={36} onTap={() => void creation.retryDraft()} />
            </div>
          )}
        </>
      }
    >
      {loading ? (
        <LoadingView />
      ) : (
        // what the user writes now wouldn't be sent
        <div className={styles.inside} inert={submitting}>
          <FormBody goTo={faulty}>
            <FriendAgentSections
              form={form}
              title="创建你的专属智能体"
              hint="头像、主页背景、名称、设定和介绍均为必填"
              isNew
            />
          </FormBody>
        </div>
      )}
    </FormPage>
  )
}
