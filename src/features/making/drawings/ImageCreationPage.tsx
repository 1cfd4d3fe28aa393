import { useState } from 'react'
import { useHolder } from '@/core/holders'
import { router, type ScreenProps, usePage, usePageHolder, usePageResult } from '@/core/router'
import { isTaskActive } from '@/shared/paidTasks'
import { aiPricing } from '@/shared/pricing'
import { IconButton } from '@/ui/buttons'
import { FormBody, FormPage } from '@/ui/form/FormPage'
import type { FormPart } from '@/ui/form/FormSectionList'
import { Icon } from '@/ui/Icon'
import { CreationBar } from './CreationBar'
import { DescriptionField, SampleCards, StyleChips } from './DescriptionFields'
import { DrawingPreview } from './DrawingPreview'
import styles from './ImageCreationPage.module.css'
import { createImageCreation } from './imageCreation'

/**
 * The `imageType` with which the page returns a picture to the page that opened it, instead of saving it in the
 * library.
 */
export const PICKING = 1

export default function ImageCreationPage({ imageType, seedPrompt }: ScreenProps<'/createImage'>) {
  const page = usePage()
  const creation = usePageHolder((own) => createImageCreation(own, seedPrompt))
  const { value: task, busy, loading } = useHolder(creation.drawing)
  const view = useHolder(creation.view)
  const price = useHolder(aiPricing, ({ imageGenerationCost }) => imageGenerationCost)
  const [top, setTop] = useState<FormPart>()
  const isPicking = imageType === PICKING
  const isBusy = busy !== undefined || view.isSaving
  const isLocked = isBusy || (task ? isTaskActive(task) : false)

  // the history only returns a picture if it was opened to choose one
  usePageResult<string>('/imageTasks', page.close)
  const openHistory = () => void router.push('/imageTasks', imageType)
  const generate = async () => {
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
    if (await creation.generate()) setTop({ part: 'preview' })
  }
  return (
    <FormPage
      title="AI 创建形象"
      actions={<IconButton icon="history" label="生成记录" onTap={openHistory} />}
      bottomBar={
        <CreationBar
          creation={creation}
          task={task ?? undefined}
          isPicking={isPicking}
          // busy until it is known whether a picture is already being drawn: a new one would have to wait for that
          isBusy={isBusy || (task === undefined && loading)}
          onGenerate={() => void generate()}
          onOpenHistory={openHistory}
        />
      }
    >
      <FormBody goTo={top}>
        <header className={styles.header}>
          <div>
            <h2>描述 TA 的样子，AI 帮你画出来</h2>
            <p>
              {seedPrompt?.trim()
                ? '已根据你填写的角色信息写好描述，可以直接生成，也可以再改改'
                : '竖版立绘，适合做智能体形象和聊天背景'}
            </p>
          </div>
          <span className={styles.price}>
            <Icon name="bolt" size={14} />
            {price} / 张
          </span>
        </header>
        <DrawingPreview task={task ?? undefined} />
        <DescriptionField creation={creation} isLocked={isLocked} />
        <StyleChips creation={creation} isLocked={isLocked} />
        <SampleCards creation={creation} isLocked={isLocked} />
      </FormBody>
    </FormPage>
  )
}
