import { useHolder } from '@/core/holders'
import { RestoredNotice } from '@/shared/restoredWork'
import { FormMainButton } from '@/ui/form/FormButtons'
import { FormErrorBanner } from '@/ui/form/FormErrorBanner'
import { FormNotice } from '@/ui/form/FormNotice'
import { FormSection } from '@/ui/form/FormSection'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormTextField } from '@/ui/form/FormTextField'
import { showAppSheet } from '@/ui/sheets'
import { DisplayRulesEditor } from '../rules/DisplayRulesEditor'
import { type CommandFields, type CommandFormHolder, createCommandForm, describePrice, readPrice } from './commandForm'
import { COMMAND_LIMITS, type MarketCommand } from './marketCommand'

type TextName = Exclude<keyof CommandFields, 'price' | 'displayRules'>

interface FieldLook {
  name: TextName
  label: string
  hint: string
  maxLength: number
  minLines?: number
  maxLines?: number
}

const MARKET_FIELDS: readonly FieldLook[] = [
  { name: 'title', label: '标题', hint: '让人一眼知道这条指令是干嘛的', maxLength: 40 },
  {
    name: 'description',
    label: '介绍',
    hint: '说明它的效果，适合什么角色用',
    maxLength: 200,
    minLines: 3,
    maxLines: 6,
  },
]

const COMMAND_FIELDS: readonly FieldLook[] = [
  { name: 'commandName', label: '指令名', hint: '如：查看内心', maxLength: COMMAND_LIMITS.name },
  { name: 'commandDesc', label: '指令说明', hint: '一句话说明', maxLength: COMMAND_LIMITS.description },
  {
    name: 'commandPrompt',
    label: '指令内容',
    hint: '发给模型的提示词',
    maxLength: COMMAND_LIMITS.prompt,
    minLines: 5,
    maxLines: 10,
  },
]

const AMBER = '#f2b84b'

interface PublishSheetProps {
  form: CommandFormHolder
  command?: MarketCommand
  onClose: (isSubmitted?: boolean) => void
}

function CommandPublishSheet({ form, command, onClose }: PublishSheetProps) {
  const { fields, submitting, errorText } = useHolder(form.state)

  const submit = async () => {
    if (await form.submit()) onClose(true)
  }
  const drawField = ({ name, ...look }: FieldLook) => (
    <FormTextField
      key={name}
      {...look}
      value={fields[name]}
      onChange={(text) => form.change({ [name]: text })}
      disabled={submitting}
    />
  )
  return (
    <FormSheet
      title={command ? '编辑指令' : '发布指令'}
      onClose={() => onClose()}
      footer={
        <FormMainButton
          label={command ? '保存并重新提交审核' : '提交审核'}
          icon="send"
          busy={submitting}
          busyLabel="提交中…"
          onTap={() => void submit()}
        />
      }
      testId="command-publish"
    >
      <RestoredNotice restored={form.restored} />
      {MARKET_FIELDS.map(drawField)}
      <FormSection title="指令本身" icon="bolt" description="装到智能体上之后，用户看到和触发的就是这些">
        {COMMAND_FIELDS.map(drawField)}
      </FormSection>
      <FormSection
        title="配套正则（可选）"
        icon="edit_note"
        description="提示词让模型吐出标记，正则把标记变成样式。不带的话，买家看到的是原始文本。"
      >
        <FormNotice
          icon="warning_amber"
          accent={AMBER}
          text="只能是「仅展示」的规则——它会作用于买家智能体的每一条消息，改提示词的规则不能跨用户传播。"
        />
        <DisplayRulesEditor rules={fields.displayRules} onChanged={(displayRules) => form.change({ displayRules })} />
      </FormSection>
      <FormTextField
        label="价格（能量，最多 10）"
        value={fields.price}
        onChange={(price) => form.change({ price })}
        hint="填 0 表示免费分享"
        inputMode="numeric"
        maxLength={2}
        uncounted
        disabled={submitting}
      />
      <FormNotice icon="flash_on" accent={AMBER} text={describePrice(readPrice(fields.price))} />
      <FormNotice text="指令内容会发给模型，且是别的用户在用，需要审核。通过后才会出现在广场里，未通过会在「我的发布」里写明原因。" />
      <FormErrorBanner message={errorText} />
    </FormSheet>
  )
}

/** Publishes a new command, or changes the given one. Returns true if it was submitted for review. */
export async function openCommandPublish(command?: MarketCommand): Promise<boolean> {
  const form = createCommandForm(command)
  const isSubmitted = await showAppSheet<boolean>(
    ({ close }) => <CommandPublishSheet form={form} command={command} onClose={close} />,
    { heightShare: 0.86 },
  ).finally(form.close)
  return isSubmitted === true
}
