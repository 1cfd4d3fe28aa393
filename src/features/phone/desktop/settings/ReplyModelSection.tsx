/*
 * Lists the models that can write replies and lets the user pick one. A tap goes through `choose`
 * to `replyModel`, which saves the choice and then updates the state that this section shows.
 * Before the first value there is a spinner, and after a failed read a row to try again.
 */
import { apiErrorTextOr } from '@/core/api'
import { useFreshlyLoaded, useHolder } from '@/core/holders'
import { usePage } from '@/core/router'
import { haptic } from '@/platform/phone'
import { tellFailure } from '@/ui/feedback'
import type { IconName } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import styles from './ReplySections.module.css'
import { replyModel } from './replyModel'
import { type ReplyModel, replyModels } from './replyRecords'
import { ReadAgainButton, SettingsCheckMark, SettingsRow, SettingsSection } from './SettingsPieces'
import { showOutcome, showSettingFailure } from './settingsMessages'

/**
 * The `Record` type demands an entry for each known model, so a model added to `replyModels`
 * doesn't compile until it has a look here.
 */
const LOOKS: Record<ReplyModel, { icon: IconName; tile: [string, string] }> = {
  DEEPSEEK_V4: { icon: 'speed', tile: ['#3ea2ff', '#0a6cff'] },
  GEMINI: { icon: 'auto_awesome', tile: ['#d77bff', '#a243e8'] },
}

/** Which model writes the agents' replies in the messenger. */
export function ReplyModelSection() {
  const page = usePage()
  // An old list stays visible while it is read again. Once a read has ended with an error, the row
  // to try again replaces the list, even if there is an old value.
  const { value, loading, error } = useFreshlyLoaded(replyModel)
  const isSaving = useHolder(replyModel.isSaving)

  async function choose(model: ReplyModel) {
    // Checked before the haptic feedback, so a tap that changes nothing isn't felt.
    // `replyModel.choose` checks the same again against its current state.
    if (isSaving || model === value?.selected) return
    haptic('selection')
    try {
      // False means that nothing was changed, so there is no message. The user may also have left
      // the page while the model was being saved.
      if ((await replyModel.choose(model)) && page.alive) showOutcome('回复模型已切换')
    } catch (failure) {
      tellFailure(failure, '模型切换失败，请稍后重试', showSettingFailure)
    }
  }
  return (
    <SettingsSection title="回复模型">
      {value && (loading || !error) ? (
        value.models.map((model) => {
          // The choice and the model in use can differ: with GEMINI selected and DEEPSEEK_V4
          // effective, the mark and the badge are on different rows.
          const isSelected = model === value.selected
          return (
            <SettingsRow
              key={model}
              {...LOOKS[model]}
              title={replyModels[model].name}
              subtitle={replyModels[model].description}
              badge={model === value.effective ? '使用中' : undefined}
              isSelected={isSelected}
              end={<ModelMark isSelected={isSelected} isSaving={isSaving} />}
              onTap={() => void choose(model)}
              testId={`reply-model-${model}`}
            />
          )
        })
      ) : loading ? (
        <div className={styles.waiting}>
          <Spinner size={22} color="var(--settings-subtitle)" />
        </div>
      ) : (
        <SettingsRow
          icon="cloud_off"
          tile={['#b7b7be', '#6a6a72']}
          title={apiErrorTextOr(error, '模型设置加载失败')}
          end={<ReadAgainButton label="重新加载" onTap={() => void replyModel.refresh()} />}
        />
      )}
    </SettingsSection>
  )
}

/**
 * The selection only moves after the save succeeds, so the spinner appears on the previous model
 * and not on the one that was tapped.
 */
const ModelMark = ({ isSelected, isSaving }: { isSelected: boolean; isSaving: boolean }) => (
  <span className={styles.mark}>
    {isSelected &&
      (isSaving ? (
        <Spinner size={16} color="var(--settings-subtitle)" />
      ) : (
        <SettingsCheckMark size={18} strokeWidth={2.3} />
      ))}
  </span>
)
