/*
 * Draws the bottom sheet in which one of the offered chat models is picked. It watches both the
 * model list and the selected id, so a change of either shows up while the sheet is open. A tap
 * hands the model to pickModel, and the sheet closes only if the answer is truthy; otherwise it
 * stays open for another choice.
 */
import { useHolder } from '@/core/holders'
import { isModelAvailable } from '@/shared/models'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { chatModels, pickModel, selectedModelId } from '../chatModels'
import styles from './ModelChoiceSheet.module.css'
import { ModelRow } from './ModelRow'

function ModelChoiceSheet({ longMemoryOn, onChosen }: { longMemoryOn: boolean; onChosen: () => void }) {
  // Unavailable models are dropped here, so the empty text appears both when the list has no
  // models and when none of them can be used.
  const offered = useHolder(chatModels).filter(isModelAvailable)
  const selected = useHolder(selectedModelId)
  return (
    <AppBottomSheet padding="0 12px 12px" testId="model-sheet">
      <header className={styles.header}>
        <h2>
          <Icon name="auto_awesome" size={18} color="var(--accent-light)" />
          选择聊天模型
        </h2>
        <p>不同模型的文风和消耗不一样，可以随时切换</p>
      </header>
      {offered.length === 0 && <p className={styles.empty}>暂无可用模型，请稍后重试</p>}
      {offered.map((model) => (
        <ModelRow
          key={model.id}
          model={model}
          selected={model.id === selected}
          longMemoryOn={longMemoryOn}
          onTap={() => pickModel(model) && onChosen()}
        />
      ))}
    </AppBottomSheet>
  )
}

/** Lets the user select the model for all chats. */
export const openModelChoiceSheet = (longMemoryOn: boolean): Promise<unknown> =>
  showAppSheet(({ close }) => <ModelChoiceSheet longMemoryOn={longMemoryOn} onChosen={() => close()} />, {
    heightShare: 0.7,
  })
