/*
 * Shows the sections of the form that consist of text fields: the profile with its poke text, and
 * the long setting and introduction. No text is kept here: a field shows its value from
 * `form.texts`, and a change goes through `form.patch`, which updates that holder and so the
 * field. Each card gets the `part` that `draftChecks` uses for its faults.
 */
import { useId } from 'react'
import { useHolder } from '@/core/holders'
import { CharacterFormatter } from '@/ui/form/formatters'
import { roundedFieldBorder } from '@/ui/form/roundedFieldBorder'
import { TextInput, type TextInputProps } from '@/ui/form/TextInput'
import { Icon, type IconName } from '@/ui/Icon'
import { countGraphemes } from '@/ui/text/graphemes'
import styles from './form.module.css'
import { LIMITS } from './friendAgentDraft'
import type { FriendAgentForm } from './friendAgentForm'
import { SectionCard } from './SectionCard'

/**
 * Created once, so that each render passes the same array to the input.
 */
const DIGITS = [new CharacterFormatter(/\d/)]

/**
 * The row draws `icon` and `label`, and the other props go to the input. It sets `id`,
 * `enterKeyHint` and `onSubmit` itself after the spread, so values passed for these have no
 * effect.
 */
interface TextRowProps extends TextInputProps {
  icon: IconName
  label: string
}

/** Moves the focus to the next field of the section. */
function goOn(id: string) {
  // Searching the page spares the rows references to each other, but relies on the `section`
  // element that `SectionCard` renders. The inputs come in document order, so the phone number
  // follows the name.
  const lines = [...(document.getElementById(id)?.closest('section')?.querySelectorAll('input') ?? [])]
  // After the last input the index is past the end, and the focus stays where it is.
  lines[lines.findIndex((line) => line.id === id) + 1]?.focus()
}

function TextRow({ icon, label, ...input }: TextRowProps) {
  // Connects the label with the input, and lets `goOn` find the input in the page.
  const id = useId()
  return (
    <div className={styles.row}>
      <Icon name={icon} size={19} color="var(--text-secondary)" />
      <label htmlFor={id}>{label}</label>
      <TextInput {...input} id={id} enterKeyHint="next" onSubmit={() => goOn(id)} />
    </div>
  )
}

/**
 * `isNew` only decides whether the name has a star. The phone number has one in both cases.
 */
export function ProfileSection({ form, isNew }: { form: FriendAgentForm; isNew: boolean }) {
  const { name, phoneNumber, signature, pokeText } = useHolder(form.texts)
  return (
    <SectionCard part="profile" icon="badge" color="var(--accent)" title="基础资料" subtitle="智能体展示信息">
      <div>
        <TextRow
          icon="person"
          label={isNew ? '智能体名称 *' : '智能体名称'}
          value={name}
          onChange={(text) => form.patch({ name: text })}
          hint="例如：林小夏"
          maxLength={LIMITS.name}
          testId="friend-form-name"
        />
        <TextRow
          icon="call"
          label="手机号 *"
          value={phoneNumber}
          onChange={(text) => form.patch({ phoneNumber: text })}
          hint="1开头的11位号码"
          maxLength={LIMITS.phoneNumber}
          type="tel"
          formatters={DIGITS}
          testId="friend-form-phone"
        />
        <TextRow
          icon="format_quote"
          label="个性签名"
          value={signature}
          onChange={(text) => form.patch({ signature: text })}
          hint="例如：把温柔藏进晚风里。"
          maxLength={LIMITS.signature}
        />
      </div>
      <PokeField value={pokeText} onChange={(text) => form.patch({ pokeText: text })} />
    </SectionCard>
  )
}

/**
 * The counter counts graphemes, so an emoji made of several code points is one: it shows 1/8.
 */
function PokeField({ value, onChange }: Pick<TextInputProps, 'value' | 'onChange'>) {
  const id = useId()
  return (
    <div className={styles.poke}>
      <label htmlFor={id}>戳一戳内容</label>
      <p>双击头像后会展示这段短语；留空时只展示戳一戳动作。最多 {LIMITS.pokeText} 个字。</p>
      <TextInput id={id} value={value} onChange={onChange} hint="例如：别发呆啦" maxLength={LIMITS.pokeText} />
      <em>
        {countGraphemes(value)}/{LIMITS.pokeText}
      </em>
    </div>
  )
}

/**
 * Each key is at once a field of the draft, a key of `LIMITS` and a `FaultyPart`, because
 * `LongTextSection` uses the one name for all three. `as const` keeps the icon names as literal
 * types instead of `string`.
 */
const LONG_TEXTS = {
  setting: {
    icon: 'psychology',
    color: '#8b5cf6',
    title: '智能体设定',
    subtitle: '定义 TA 的身份、性格、说话方式和边界',
    hint: '例如：她是一个温柔、细腻、擅长倾听的治愈陪伴智能体，会用轻柔自然的语气与用户交流...',
    tip: '建议写清身份、性格、语气、能力和限制',
    lines: 7,
  },
  introduction: {
    icon: 'article',
    color: 'var(--accent)',
    title: '智能体介绍',
    subtitle: '展示给用户看的简介',
    hint: '例如：温柔陪伴、认真倾听，适合日常聊天、情绪安抚和睡前陪伴。',
    tip: '这段内容会展示在智能体资料页',
    lines: 5,
  },
} as const

interface LongTextSectionProps {
  form: FriendAgentForm
  field: keyof typeof LONG_TEXTS
  isNew: boolean
}

/** A loaded text can be longer than the limit. The counter then shows it. */
export function LongTextSection({ form, field, isNew }: LongTextSectionProps) {
  const text = useHolder(form.texts, (draft) => draft[field])
  const { icon, color, title, subtitle, hint, tip, lines } = LONG_TEXTS[field]
  const border = roundedFieldBorder(16)
  // Counts the text as written, while `findFault` trims it first: a setting of 5000 characters and
  // a final space shows 5001/5000, but isn't too long for the check.
  const count = countGraphemes(text)
  return (
    <SectionCard part={field} icon={icon} color={color} title={isNew ? `${title} *` : title} subtitle={subtitle}>
      <div className={border.className} style={border.style}>
        <TextInput
          value={text}
          onChange={(written) => form.patch({ [field]: written })}
          hint={hint}
          label={title}
          minLines={lines}
          maxLines={lines + 3}
          maxLength={LIMITS[field]}
          className={styles.long}
          testId={`friend-form-${field}`}
        />
      </div>
      <p className={styles.foot}>
        <Icon name="lightbulb" size={14} color={color} />
        <span>{tip}</span>
        <em data-long={count > LIMITS[field] ? '' : undefined}>
          {count}/{LIMITS[field]}
        </em>
      </p>
    </SectionCard>
  )
}
