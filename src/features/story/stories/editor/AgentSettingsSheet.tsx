import { useState } from 'react'
import { Tappable } from '@/ui/buttons'
import { FormMainButton, FormSecondaryButton } from '@/ui/form/FormButtons'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormTextField } from '@/ui/form/FormTextField'
import { Icon } from '@/ui/Icon'
import { showAppSheet } from '@/ui/sheets'
import { useUnsaved } from '../characterSheet/useUnsaved'
import { StoryAvatar } from '../play/view/StoryAvatar'
import styles from './editor.module.css'
import type { CastMember } from './storyDraft'

type Settings = Pick<CastMember, 'role' | 'secret'>

/** What an agent is in this story alone. A tap beside the sheet doesn't throw away what was written. */
export const openAgentSettings = (member: CastMember) =>
  showAppSheet<Settings>(({ close }) => <AgentSettingsSheet member={member} onSave={close} onClose={() => close()} />, {
    dismissible: 'back',
  })

interface AgentSettingsSheetProps {
  member: CastMember
  onSave: (settings: Settings) => void
  onClose: () => void
}

function AgentSettingsSheet({ member, onSave, onClose }: AgentSettingsSheetProps) {
  const kept = useUnsaved<Settings>(member.id)
  const [{ role, secret }, setSettings] = useState(() => kept.find() ?? member)
  const [showsSecret, setShowsSecret] = useState(secret !== '')
  const change = (fields: Partial<Settings>) => {
    const next = { role, secret, ...fields }
    kept.keep(next)
    setSettings(next)
  }
  const save = () => {
    kept.drop()
    onSave({ role: role.trim(), secret: secret.trim() })
  }
  return (
    <FormSheet
      title={member.name}
      subtitle="故事内角色设定"
      onClose={onClose}
      testId="story-agent-settings"
      footer={
        <>
          <FormSecondaryButton icon="backspace" label="清空设定" onTap={() => change({ role: '' })} />
          <FormMainButton icon="check" label="保存设定" onTap={save} testId="story-agent-settings-save" />
        </>
      }
    >
      <StoryAvatar picture={member.avatarUrl} name={member.name} size={56} round />
      <FormTextField
        value={role}
        onChange={(text) => change({ role: text })}
        hint="补充身份、目标、关系或当前状态，留空则沿用原始人设"
        maxLength={3000}
        minLines={5}
        maxLines={10}
        testId="story-role"
      />
      <Tappable
        className={styles.secretToggle}
        onTap={() => setShowsSecret(!showsSecret)}
        testId="story-role-secret-toggle"
      >
        <Icon name="lock_outlined" size={16} />
        <span>私人秘密（只有导演知道，不会突然公开）</span>
        <Icon name={showsSecret ? 'expand_less' : 'expand_more'} size={20} />
      </Tappable>
      {showsSecret && (
        <FormTextField
          value={secret}
          onChange={(text) => change({ secret: text })}
          hint="比如：其实他早就认识玩家，只是一直没说"
          maxLength={900}
          minLines={2}
          maxLines={5}
          testId="story-role-secret"
        />
      )}
    </FormSheet>
  )
}
