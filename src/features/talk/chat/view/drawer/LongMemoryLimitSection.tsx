import { Slider } from '@/ui/form/Slider'
import { SettingSwitchRow } from '@/ui/SettingRows'
import { formatTokenCount } from '../../tokenTexts'
import styles from './LongMemoryLimitSection.module.css'

interface LongMemoryLimitSectionProps {
  limitOn: boolean
  rounds: number
  minimum: number
  maximum: number
  contextTokens: number | undefined
  costLine: string
  onToggle: (limitOn: boolean) => void
  onSlide: (rounds: number) => void
  onSlideEnd: (rounds: number) => void
}

function describeLimit({ limitOn, rounds, contextTokens }: LongMemoryLimitSectionProps): string {
  if (limitOn) return `已开启 · 只带最近 ${rounds} 轮聊天记录，更早的不发给模型，更省能量`
  const most =
    contextTokens !== undefined && contextTokens > 0 ? `，当前模型最多约 ${formatTokenCount(contextTokens)} token` : ''
  return `不限轮数 · 带上尽可能多的聊天记录${most}`
}

/** Lets the user limit how much of the conversation is sent to the model with each message. */
export const LongMemoryLimitSection = (props: LongMemoryLimitSectionProps) => (
  <>
    <SettingSwitchRow
      icon="filter_list"
      title="限制轮数"
      subtitle={describeLimit(props)}
      value={props.limitOn}
      onChange={props.onToggle}
      testId="chat-long-memory-limit-rounds"
    />
    {props.limitOn && <MemoryRoundsSlider {...props} />}
  </>
)

function MemoryRoundsSlider(props: LongMemoryLimitSectionProps) {
  const { rounds, minimum, maximum, costLine, onSlide, onSlideEnd } = props
  const span = maximum - minimum
  return (
    <div className={styles.rounds}>
      <p className={styles.head}>
        记忆轮数
        <strong>{rounds} 轮</strong>
      </p>
      {span > 0 && (
        <Slider
          label="记忆轮数"
          value={rounds}
          min={minimum}
          max={maximum}
          step={span % 5 === 0 ? 5 : 1}
          onChange={(value) => onSlide(Math.round(value))}
          onSettle={(value) => onSlideEnd(Math.round(value))}
        />
      )}
      <p data-testid="chat-long-memory-slider-max">
        最多可选 {maximum} 轮（再多当前模型装不下）。轮数越多，角色记得越多，每条消耗也越多
      </p>
      <p data-testid="chat-long-memory-slider-cost">{costLine}</p>
    </div>
  )
}
