import { haptic } from '@/platform/phone'
import { FormBox, FormNotice } from '@/ui/form/FormNotice'
import { Icon, type IconName } from '@/ui/Icon'
import type { PromptPreset } from '../agentDraft'
import styles from './PromptPresetSelector.module.css'

interface PresetOption {
  preset: PromptPreset
  icon: IconName
  title: string
  tag: string
  description: string
  points: readonly string[]
}

const OPTIONS: readonly PresetOption[] = [
  {
    preset: 'SYSTEM',
    icon: 'auto_awesome',
    title: '系统预设',
    tag: '推荐',
    description: '系统会把你的设定套进标准模板再发给模型',
    points: [
      '自动补上角色姓名、性别、与用户的关系',
      '自动加上不替用户说话、括号写动作等格式规则',
      '设定写得简略也能稳定发挥',
    ],
  },
  {
    preset: 'BLANK',
    icon: 'code',
    title: '空白预设',
    tag: '进阶',
    description: '你写什么就是什么，系统不添加任何内容',
    points: [
      '下面的设定会原样作为提示词发给模型',
      '不会自动补角色信息，也没有格式约束',
      '适合已经写好完整提示词的作者',
    ],
  },
]

interface PromptPresetSelectorProps {
  value: PromptPreset
  onChange: (preset: PromptPreset) => void
}

/** Lets the user choose how the setting is passed to the model. */
export function PromptPresetSelector({ value, onChange }: PromptPresetSelectorProps) {
  const choose = (preset: PromptPreset) => {
    if (preset === value) return
    haptic('selection')
    onChange(preset)
  }
  return (
    <div className={styles.options}>
      {OPTIONS.map(({ preset, icon, title, tag, description, points }) => (
        <button
          key={preset}
          type="button"
          className={styles.option}
          aria-pressed={preset === value}
          data-testid={`prompt-preset-${preset}`}
          onClick={() => choose(preset)}
        >
          <span className={styles.head}>
            <Icon name={icon} size={18} />
            <b>{title}</b>
            <small>{tag}</small>
            <i className={styles.ring} />
          </span>
          <span className={styles.description}>{description}</span>
          <span className={styles.points}>
            <span>
              {points.map((point) => (
                <span key={point}>{point}</span>
              ))}
            </span>
          </span>
        </button>
      ))}
      <FormBox padding="10px 12px">
        <FormNotice text={'切换预设不会改动你写的设定内容。\n它只影响聊天、继续说和重说；指令、灵感等玩法不受影响。'} />
      </FormBox>
    </div>
  )
}
