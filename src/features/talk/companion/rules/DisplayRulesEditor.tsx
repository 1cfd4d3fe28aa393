import { useEffect, useRef } from 'react'
import { type DisplayRule, NEW_RULE } from '@/shared/displayRules'
import { showToast } from '@/ui/feedback'
import { FormSecondaryButton } from '@/ui/form/FormButtons'
import { FormNotice } from '@/ui/form/FormNotice'
import { FormTextField } from '@/ui/form/FormTextField'
import { RemoveEntryButton } from '@/ui/form/RemoveEntryButton'
import { Switch } from '@/ui/form/Switch'
import { TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { askInDialog, showPopupMenu } from '@/ui/sheets'
import { SheetNote } from '../settings/pieces'
import styles from './DisplayRulesEditor.module.css'
import {
  addImportedRules,
  countPromptRules,
  ignoresCase,
  MOST_PROMPT_RULES,
  MOST_RULES,
  RULE_SCOPES,
  setIgnoresCase,
} from './ruleChanges'
import { openTavernImport } from './TavernImportSheet'

interface DisplayRulesEditorProps {
  /** The parent keeps and saves them. */
  rules: readonly DisplayRule[]
  /** Called with the whole new list after every change. */
  onChanged: (rules: readonly DisplayRule[]) => void
}

export function DisplayRulesEditor({ rules, onChanged }: DisplayRulesEditorProps) {
  // the rules may change while the import sheet is open
  const newest = useRef<DisplayRulesEditorProps | undefined>(undefined)
  useEffect(() => {
    newest.current = { rules, onChanged }
    return () => {
      newest.current = undefined
    }
  }, [rules, onChanged])

  const addRule = () => {
    if (rules.length >= MOST_RULES) showToast('最多 20 条规则', { place: 'centre' })
    else onChanged([...rules, NEW_RULE])
  }
  const importRules = async () => {
    if (rules.length >= MOST_RULES) return showToast('最多 20 条规则，先删掉一些再导入', { place: 'centre' })
    const found = await openTavernImport()
    const host = newest.current
    if (!found || !host) return
    const { rules: next, summary } = addImportedRules(host.rules, found)
    host.onChanged(next)
    await askInDialog({ title: '导入完成', message: summary, actions: [{ label: '知道了', value: true }] })
  }
  const promptRules = countPromptRules(rules)
  return (
    <div className={styles.editor}>
      <SheetNote text="用正则改写聊天内容的显示方式，或改写发给模型的提示词。" />
      <SheetNote text="捕获组用 {{1}} {{2}} 引用，{{match}} 表示整段匹配。" />
      {promptRules > MOST_PROMPT_RULES && (
        <FormNotice
          icon="warning_amber"
          accent="#f2b84b"
          text={`作用于提示词的规则最多 ${MOST_PROMPT_RULES} 条（当前 ${promptRules} 条）。它们在服务端执行，会影响回复速度。`}
        />
      )}
      {rules.map((rule, place) => {
        const key = `${place}`
        return (
          <RuleCard
            key={key}
            rule={rule}
            onChange={(change) => onChanged(rules.with(place, { ...rule, ...change }))}
            onRemove={() => onChanged(rules.toSpliced(place, 1))}
          />
        )
      })}
      <div className={styles.buttons}>
        <FormSecondaryButton label="添加规则" icon="add" onTap={addRule} />
        <FormSecondaryButton label="导入酒馆" icon="download" onTap={() => void importRules()} />
      </div>
    </div>
  )
}

interface RuleCardProps {
  rule: DisplayRule
  onChange: (change: Partial<DisplayRule>) => void
  onRemove: () => void
}

function RuleCard({ rule, onChange, onRemove }: RuleCardProps) {
  const scope = RULE_SCOPES.find(({ value }) => value === rule.applyPhase) ?? RULE_SCOPES[0]
  const chooseScope = async (button: Element) => {
    const chosen = await showPopupMenu(button, RULE_SCOPES)
    if (chosen) onChange({ applyPhase: chosen })
  }
  return (
    <section className={styles.card} data-testid="display-rule">
      <div className={styles.head}>
        <TextInput
          className={styles.name}
          value={rule.scriptName}
          onChange={(scriptName) => onChange({ scriptName })}
          hint="规则名（可留空）"
          label="规则名"
        />
        <Switch label="启用" value={rule.enabled} onChange={(enabled) => onChange({ enabled })} />
        <RemoveEntryButton
          label="删除这条规则"
          texts={[rule.scriptName, rule.findRegex, rule.replaceWith]}
          onRemove={onRemove}
        />
      </div>
      <div className={styles.code}>
        <FormTextField
          label="查找"
          value={rule.findRegex}
          onChange={(findRegex) => onChange({ findRegex })}
          hint="比如 <status>([\s\S]*?)</status>"
          maxLines={4}
          compact
        />
        <FormTextField
          label="替换为"
          value={rule.replaceWith}
          onChange={(replaceWith) => onChange({ replaceWith })}
          hint="比如 【{{1}}】，留空表示删除匹配内容"
          maxLines={8}
          compact
        />
      </div>
      <div className={styles.chips}>
        <Chip label="AI 消息" isOn={rule.applyToAi} onChange={(applyToAi) => onChange({ applyToAi })} />
        <Chip label="我的消息" isOn={rule.applyToUser} onChange={(applyToUser) => onChange({ applyToUser })} />
        <Chip
          label="忽略大小写"
          isOn={ignoresCase(rule)}
          onChange={(ignores) => onChange(setIgnoresCase(rule, ignores))}
        />
        <button
          type="button"
          className={styles.chip}
          aria-haspopup="menu"
          aria-label={`作用于：${scope.label}`}
          onClick={({ currentTarget }) => void chooseScope(currentTarget)}
        >
          {scope.label}
          <Icon name="arrow_drop_down" size={16} />
        </button>
      </div>
    </section>
  )
}

const Chip = ({ label, isOn, onChange }: { label: string; isOn: boolean; onChange: (isOn: boolean) => void }) => (
  <button type="button" className={styles.chip} aria-pressed={isOn} onClick={() => onChange(!isOn)}>
    {label}
  </button>
)
