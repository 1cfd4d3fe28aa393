import { useHolder } from '@/core/holders'
import { aiPricing } from '@/shared/pricing'
import { SettingSwitchRow } from '@/ui/SettingRows'
import { confirmInDialog } from '@/ui/sheets'
import { billingKey } from '../../billing'
import { saveLongMemorySettings, tryMemoryRounds } from '../../chatPreferences'
import { contextEstimate } from '../../contextUsage'
import { askForLongMemory, describeLongMemory, planLongMemory } from '../../longMemoryPlan'
import { longMemory } from '../../replyOptions'
import { LongMemoryLimitSection } from './LongMemoryLimitSection'

/** Lets the user switch on long memory, which is billed by tokens. */
export function LongMemorySection({ agentId }: { agentId: string }) {
  const settings = useHolder(longMemory.of(agentId))
  // render again if something changes that the plan depends on
  useHolder(billingKey.of(agentId))
  useHolder(contextEstimate.of(agentId))
  useHolder(aiPricing)
  const plan = planLongMemory(agentId)
  const isOn = settings.enabled && plan.isSupported

  async function toggleLongMemory(enabled: boolean) {
    if (enabled) {
      const isConfirmed = await confirmInDialog({
        title: '开启长记忆？',
        message: askForLongMemory(plan),
        yes: '开启',
        filled: true,
        yesTestId: 'long-memory-confirm',
      })
      if (!isConfirmed) return
    }
    void saveLongMemorySettings(agentId, { ...longMemory.of(agentId).get(), enabled })
  }

  return (
    <>
      <SettingSwitchRow
        icon="history"
        title="长记忆"
        subtitle={describeLongMemory(plan, isOn)}
        value={isOn}
        onChange={plan.isSupported ? (value) => void toggleLongMemory(value) : undefined}
        testId="chat-long-memory"
      />
      {isOn && (
        <LongMemoryLimitSection
          limitOn={settings.limitRounds}
          {...plan}
          onToggle={(limitRounds) => void saveLongMemorySettings(agentId, { ...settings, limitRounds })}
          onSlide={(rounds) => tryMemoryRounds(agentId, rounds)}
          onSlideEnd={(rounds) => void saveLongMemorySettings(agentId, { ...settings, rounds })}
        />
      )}
    </>
  )
}
