import { useHolder } from '@/core/holders'
import { parseWhole } from '@/core/json'
import { AddItemButton } from '@/ui/form/AddItemButton'
import { FormChoiceChips } from '@/ui/form/FormChoices'
import { FormBox, FormNotice } from '@/ui/form/FormNotice'
import { FormStepper } from '@/ui/form/FormStepper'
import { FormSwitchRow } from '@/ui/form/FormSwitchRow'
import { FormFieldLabel, FormTextField } from '@/ui/form/FormTextField'
import { RemoveEntryButton } from '@/ui/form/RemoveEntryButton'
import { Switch } from '@/ui/form/Switch'
import type { CardEditor } from '../editor/cardEditor'
import { changeAt, removeAt } from './lists'
import styles from './play.module.css'
import { type CardStat, type EventRate, NEW_STAT, type PlayCard } from './playCard'

export const MOST_STATS = 6
export const MOST_ENDINGS = 8

const UNITS = ['回合', '天', '周', '月', '年'].map((unit) => ({ label: unit, value: unit }))
const RATES: readonly { label: string; value: EventRate }[] = [
  { label: '偶尔', value: 'LOW' },
  { label: '适中', value: 'MEDIUM' },
  { label: '频繁', value: 'HIGH' },
]

/** How long a game lasts, and how often random events happen. */
export function RoundsSection({ editor }: { editor: CardEditor<PlayCard> }) {
  const limitRounds = useHolder(editor.card, (card) => card.limitRounds)
  const maxRounds = useHolder(editor.card, (card) => card.maxRounds)
  const roundUnit = useHolder(editor.card, (card) => card.roundUnit)
  const eventRate = useHolder(editor.card, (card) => card.eventRate)
  const change = (fields: Partial<PlayCard>) => editor.change((card) => ({ ...card, ...fields }))
  const unit = roundUnit.trim() || '回合'
  return (
    <>
      <FormSwitchRow
        icon="hourglass_bottom"
        title="限制回合数"
        subtitle={
          limitRounds
            ? `玩到第 ${maxRounds.trim() || '?'} ${unit} 自动结算`
            : `不限：玩家玩满 3 ${unit}后随时可以结算，或者某个数值降到底时结束`
        }
        value={limitRounds}
        onChange={(value) => change({ limitRounds: value })}
        testId="card-round-limit"
      />
      <div>
        <FormFieldLabel label="一回合叫什么" />
        <div className={styles.unit}>
          <FormChoiceChips
            label="一回合叫什么"
            items={UNITS}
            value={roundUnit}
            onChange={(value) => change({ roundUnit: value })}
          />
          <FormTextField
            value={roundUnit}
            onChange={(value) => change({ roundUnit: value })}
            hint="自定义"
            maxLength={4}
            align="center"
            compact
          />
        </div>
      </div>
      {limitRounds && (
        <FormStepper
          label={`一共几${unit}（5～100）`}
          value={maxRounds}
          onChange={(value) => change({ maxRounds: value })}
          min={5}
          max={100}
          testId="card-rounds"
        />
      )}
      <div>
        <FormFieldLabel label="随机事件" />
        <FormChoiceChips
          label="随机事件"
          items={RATES}
          value={eventRate}
          onChange={(value) => change({ eventRate: value })}
        />
      </div>
      <FormNotice text="机遇、意外、有人来访……主持人会按频率穿插在剧情里" />
    </>
  )
}

/** The numbers of a game, such as health and money. */
export function StatsSection({ editor }: { editor: CardEditor<PlayCard> }) {
  const stats = useHolder(editor.card, (card) => card.stats)
  const edit = (change: (stats: readonly CardStat[]) => readonly CardStat[]) =>
    editor.change((card) => ({ ...card, stats: change(card.stats) }))
  return (
    <>
      {stats.map((stat, index) => (
        <StatCard
          // biome-ignore lint/suspicious/noArrayIndexKey: a stat has no id
          key={index}
          stat={stat}
          testId={`card-stat-editor-${index}`}
          onChange={(fields) => edit(changeAt(index, fields))}
          onRemove={stats.length > 2 ? () => edit(removeAt(index)) : undefined}
        />
      ))}
      <AddItemButton
        icon="add"
        title="添加数值"
        subtitle="比如 体力、金钱、好感"
        onTap={stats.length < MOST_STATS ? () => edit((all) => [...all, NEW_STAT]) : undefined}
        testId="card-add-stat"
      />
    </>
  )
}

/** Returns the position of the initial value between the bounds, from 0 to 1. Undefined if the numbers are invalid. */
function shareOfRange({ initial, min, max }: CardStat): number | undefined {
  const [start, low, high] = [parseWhole(initial), parseWhole(min), parseWhole(max)]
  if (start === undefined || low === undefined || high === undefined || low >= high) return undefined
  return Math.min(1, Math.max(0, (start - low) / (high - low)))
}

interface StatCardProps {
  stat: CardStat
  onChange: (fields: Partial<CardStat>) => void
  onRemove?: () => void
  testId: string
}

function StatCard({ stat, onChange, onRemove, testId }: StatCardProps) {
  const share = shareOfRange(stat)
  return (
    <FormBox testId={testId}>
      <div className={styles.itemHead}>
        <FormTextField
          value={stat.name}
          onChange={(name) => onChange({ name })}
          hint="数值名，比如 体力"
          maxLength={8}
          compact
        />
        <RemoveEntryButton label="删除这个数值" texts={[stat.name]} onRemove={onRemove} />
      </div>
      <div className={styles.bounds}>
        <FormStepper label="初始" value={stat.initial} onChange={(initial) => onChange({ initial })} />
        <FormStepper label="下限" value={stat.min} onChange={(min) => onChange({ min })} />
        <FormStepper label="上限" value={stat.max} onChange={(max) => onChange({ max })} />
      </div>
      <div className={styles.range} data-odd={share === undefined}>
        <i style={{ width: `${(share ?? 0) * 100}%` }} />
      </div>
      <FormTextField
        value={stat.desc}
        onChange={(desc) => onChange({ desc })}
        hint="说明（可选）：这个数值代表什么"
        maxLength={60}
        compact
      />
      <div className={styles.itemHead}>
        <span>降到下限就失败，直接进入结局</span>
        <Switch value={stat.failAtMin} onChange={(failAtMin) => onChange({ failAtMin })} label="降到下限就失败" />
      </div>
    </FormBox>
  )
}
