import { useHolder } from '@/core/holders'
import { ActionButton, TextButton } from '@/ui/buttons'
import { FormFieldLabel, FormTextField } from '@/ui/form/FormTextField'
import { Switch } from '@/ui/form/Switch'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import styles from './AgentPersonaForm.module.css'
import type { AgentPersona } from './agentPersona'
import type { AgentPersonaController } from './agentPersonaController'
import { SexSelector } from './SexSelector'

interface AgentPersonaFormProps {
  controller: AgentPersonaController
  persona: AgentPersona
  onSave: () => void
}

export function AgentPersonaForm({ controller, persona, onSave }: AgentPersonaFormProps) {
  const { loading, saving, failed } = useHolder(controller.state)
  const isOwn = persona.source === 'model'
  return (
    <div className={styles.form}>
      <header className={styles.head}>
        <span className={styles.emblem}>
          <Icon name="face" size={24} />
        </span>
        <div className={styles.words}>
          <h2 className={styles.title}>该好友眼中的你</h2>
          <p className={styles.note}>专属内容独立保存，可随时切换使用来源</p>
        </div>
        <TextButton label="重新获取" busy={loading} onTap={saving ? undefined : () => void controller.reload()} />
      </header>
      {failed && (
        <div className={styles.failed} role="alert">
          <Icon name="error_outline" size={20} />
          <p>刚才的请求失败了，当前内容已保留，可继续编辑或重试。</p>
          <TextButton
            label="重试"
            color="var(--error)"
            busy={loading || saving}
            onTap={failed === 'save' ? onSave : () => void controller.reload()}
          />
        </div>
      )}
      <section className={styles.card}>
        <div className={styles.source}>
          <span className={styles.tile}>
            <Icon name="person" size={20} />
          </span>
          <div className={styles.words}>
            <p className={styles.subject}>使用当前智能体专属人设</p>
            <p className={styles.note}>关闭后使用“全局人设”中当前选择的人设</p>
          </div>
          {saving ? (
            <Spinner size={22} />
          ) : (
            <Switch
              label="使用当前智能体专属人设"
              value={isOwn}
              onChange={(isOn) => void controller.switchSource(isOn ? 'model' : 'global')}
            />
          )}
        </div>
        <p className={styles.status} data-own={isOwn ? '' : undefined}>
          {isOwn ? '当前生效：下方为这个智能体单独保存的人设' : '当前生效：全局人设中已选择的人设'}
        </p>
      </section>
      <section className={styles.card}>
        <div>
          <h2 className={styles.title}>当前智能体专属人设</h2>
          <p className={styles.note}>切换到全局时也会保留，下次切回无需重新填写</p>
        </div>
        <FormTextField
          label="姓名"
          hint="请输入你的姓名 / 昵称"
          maxLength={24}
          enterKeyHint="next"
          readOnly={saving}
          value={persona.name}
          onChange={controller.changeName}
        />
        <div className={styles.sex}>
          <FormFieldLabel label="性别" />
          <SexSelector
            value={persona.sexOverridden ? persona.sex : ''}
            disabled={saving}
            onChange={controller.changeSex}
          />
        </div>
        <FormTextField
          label="背景"
          hint="例如：职业、经历、偏好、沟通风格、长期目标等"
          maxLength={2000}
          minLines={7}
          maxLines={12}
          readOnly={saving}
          value={persona.background}
          onChange={controller.changeBackground}
        />
      </section>
      <ActionButton label="保存好友设定" className={styles.save} spinnerSize={22} busy={saving} onTap={onSave}>
        <Icon name="check" size={20} />
        <span>保存好友设定</span>
      </ActionButton>
      <p className={styles.tip}>建议填写稳定、长期有效的信息；临时任务和一次性偏好更适合在具体对话中说明。</p>
    </div>
  )
}
