import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { PrimaryButton, TextButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { showAppSheet } from '@/ui/sheets'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import { PersonaChoice } from './PersonaChoice'
import styles from './PersonaPickerSheet.module.css'
import { personaSummary, titleOf } from './persona'
import { createPersonaPicker, type PersonaPicker } from './personaPicker'

interface PersonaPickerSheetProps {
  picker: PersonaPicker
  modeLabel: string
  onClose: () => void
}

function PersonaPickerSheet({ picker, modeLabel, onClose }: PersonaPickerSheetProps) {
  const { personas, loading, errorText, switchingId } = useHolder(picker.state)
  const active = personas.find(({ isActive }) => isActive)
  async function manage() {
    await router.push('/globalSetting')
    await picker.reload()
  }
  const drawBody = () => {
    if (loading && personas.length === 0) return <LoadingView />
    if (errorText) return <LoadErrorView title={errorText} onRetry={() => void picker.reload()} />
    if (personas.length === 0)
      return (
        <EmptyStateView
          icon="badge"
          title="还没有可选择的人设"
          message="先创建一份姓名、性别和背景设定，之后可以在所有聊天模式中随时切换。"
        >
          <PrimaryButton label="创建人设" height={44} onTap={() => void manage()} />
        </EmptyStateView>
      )
    return (
      <>
        <ul className={styles.cards}>
          {personas.map((persona) => (
            <PersonaChoice
              key={persona.id}
              title={titleOf(persona)}
              summary={personaSummary(persona, '未补充身份资料')}
              mark={persona.isActive ? 'chosen' : switchingId === persona.id ? 'busy' : 'free'}
              onTap={switchingId === undefined ? () => void picker.choose(persona) : undefined}
            />
          ))}
        </ul>
        <p className={styles.footnote}>
          切换后会作为全局当前人设，用于普通聊天、故事和微聊的后续回复。单个好友的专属设定仍会优先覆盖对应字段。
        </p>
      </>
    )
  }
  return (
    <section className={styles.sheet}>
      <header className={styles.head} data-sheet-handle>
        <span className={styles.emblem}>
          <Icon name="badge" size={22} />
        </span>
        <div className={styles.words}>
          <h2 className={styles.title}>选择我的人设</h2>
          <p className={styles.subtitle}>
            {active ? `当前使用：${titleOf(active)}` : !loading && !errorText && `${modeLabel}将使用账号基础资料`}
          </p>
        </div>
        <TextButton label="管理人设" onTap={switchingId === undefined ? () => void manage() : undefined} />
        <TextButton label="关闭" color="var(--text-secondary)" onTap={onClose} />
      </header>
      <div className={styles.body}>{drawBody()}</div>
    </section>
  )
}

/**
 * Lets the user choose their persona for all agents. `modeLabel` names the kind of chat ("普通聊天"). Returns whether the
 * persona was changed.
 */
export async function openPersonaPicker(modeLabel: string): Promise<boolean> {
  const picker = createPersonaPicker()
  void picker.reload()
  await showAppSheet(({ close }) => <PersonaPickerSheet picker={picker} modeLabel={modeLabel} onClose={close} />, {
    heightShare: 0.78,
    barrier: 0.62,
  })
  return picker.changed()
}
