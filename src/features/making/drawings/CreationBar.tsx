import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { isTaskActive } from '@/shared/paidTasks'
import { aiPricing } from '@/shared/pricing'
import { ActionButton } from '@/ui/buttons'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import { FormBottomBar } from '@/ui/form/FormPage'
import { Icon, type IconName } from '@/ui/Icon'
import { ignoreEarlyPayment } from '@/ui/ignoreEarlyTaps'
import { confirmInDialog } from '@/ui/sheets'
import styles from './CreationBar.module.css'
import { creationError, type ImageCreation } from './imageCreation'
import type { ImageTask } from './imageTask'

interface MainAction {
  label: string
  icon?: IconName
  testId: string
  onTap?: () => void
  isPaid?: boolean
}

interface CreationBarProps {
  creation: ImageCreation
  task: ImageTask | undefined
  isPicking: boolean
  isBusy: boolean
  onGenerate: () => void
  onOpenHistory: () => void
}

/** The actions that are possible next, depending on the state of the picture. */
export function CreationBar({ creation, task, isPicking, isBusy, onGenerate, onOpenHistory }: CreationBarProps) {
  const price = useHolder(aiPricing, ({ imageGenerationCost }) => imageGenerationCost)
  const view = useHolder(creation.view)
  const cancel = async () => {
    const isSure = await confirmInDialog({
      title: '取消生成任务',
      message: `任务取消后，冻结的 ${price} 能量会自动退回。`,
      no: '继续等待',
      yes: '取消任务',
      destructive: true,
    })
    if (isSure) await creation.cancel()
  }
  const animate = ({ imageUrl }: ImageTask) => {
    haptic('light')
    void router.push('/creatorVideo', imageUrl)
  }

  const findMain = (): MainAction => {
    if (task && isTaskActive(task))
      return { label: '查看生成记录', icon: 'history', testId: 'open_image_tasks_button', onTap: onOpenHistory }
    if (task?.status !== 'succeeded')
      return { label: '生成形象', testId: 'generate_image_button', onTap: onGenerate, isPaid: true }
    const testId = 'accept_generated_image_button'
    if (isPicking) return { label: '使用此图片', icon: 'check', testId, onTap: () => creation.pick(task) }
    if (task.id === view.savedId) return { label: '已保存', icon: 'check', testId }
    return { label: '保存到素材库', icon: 'bookmark_add', testId, onTap: () => void creation.save(task) }
  }
  const main = findMain()
  // "重新生成" makes room for the button that pays for the next picture
  return (
    <div key={main.testId} ref={ignoreEarlyPayment}>
      <FormBottomBar note={<FormErrorBanner message={creationError(view, task)} />}>
        {task?.status === 'succeeded' && (
          <SideButton
            icon="refresh"
            label={`重新生成（${price} 能量）`}
            testId="regenerate_image_button"
            onTap={isBusy ? undefined : creation.startAnew}
          />
        )}
        {task?.status === 'queued' && (
          <SideButton
            icon="close"
            label="取消任务"
            testId="cancel_image_task_button"
            onTap={isBusy ? undefined : () => void cancel()}
          />
        )}
        {task?.status === 'succeeded' && task.imageUrl && !isPicking && (
          <SideButton
            icon="animation"
            label="做成动态图"
            testId="make_animated_button"
            onTap={isBusy ? undefined : () => animate(task)}
          />
        )}
        <ActionButton className={styles.main} label={main.label} testId={main.testId} busy={isBusy} onTap={main.onTap}>
          <span>
            {main.icon && <Icon name={main.icon} size={18} />}
            {main.label}
            {main.isPaid && (
              <small>
                <Icon name="bolt" size={14} />
                {price}
              </small>
            )}
          </span>
        </ActionButton>
      </FormBottomBar>
    </div>
  )
}

interface SideButtonProps {
  icon: IconName
  label: string
  testId: string
  onTap: (() => void) | undefined
}

const SideButton = ({ icon, ...action }: SideButtonProps) => (
  <ActionButton {...action} title={action.label} className={styles.side}>
    <Icon name={icon} size={22} />
  </ActionButton>
)
