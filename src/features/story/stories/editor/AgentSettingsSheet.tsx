import { useState } from 'react'
import { useHolder } from '@/core/holders'
import { fillIn, type KeptForm } from '@/shared/keptForm'
import { replaceText } from '@/shared/replaceText'
import { RestoredNotice } from '@/shared/restoredWork'
import { Tappable } from '@/ui/buttons'
import { FormMainButton, FormSecondaryButton } from '@/ui/form/FormButtons'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormTextField } from '@/ui/form/FormTextField'
import { Icon } from '@/ui/Icon'
import { showAppSheet } from '@/ui/sheets'
import { StoryAvatar } from '../play/view/StoryAvatar'
import styles from './editor.module.css'
import { keptRoleOf } from './keptRoles'
import type { CastMember } from './storyDraft'

type Settings = Pick<CastMember, 'role' | 'secret'>

/** Edits an agent's role and secret in one story. If the sheet is closed without saving, the typed text is kept. */
export const openAgentSettings = ({ id, role, secret, ...member }: CastMember, storyId: string | undefined) =>
  fillIn<Settings, Settings>(keptRoleOf(storyId, id), { role, secret }, (kept) =>
    showAppSheet<Settings>(
      ({ close }) => <AgentSettingsSheet kept={kept} {...member} onSave={close} onClose={() => close()} />,
      { dismissible: 'back' },
    ),
  )

interface AgentSettingsSheetProps extends Pick<CastMember, 'name' | 'avatarUrl'> {
  kept: KeptForm<Settings>
  onSave: (settings: Settings) => void
  onClose: () => void
}

function AgentSettingsSheet({ kept, name, avatarUrl, onSave, onClose }: AgentSettingsSheetProps) {
  const { role, secret } = useHolder(kept.state)
  const [showsSecret, setShowsSecret] = useState(secret !== '')
  const change = kept.state.patch
  const save = () => onSave({ role: role.trim(), secret: secret.trim() })
  const clear = () => replaceText({ get: () => kept.state.get().role, set: (text) => change({ role: text }) })
  return (
    <FormSheet
      title={name}
      subtitle="故事内角色设定"
      onClose={onClose}
      testId="story-agent-settings"
      footer={
        <>
          <FormSecondaryButton icon="backspace" label="清空设定" onTap={clear} />
          <FormMainButton icon="check" label="保存设定" onTap={save} testId="story-agent-settings-save" />
        </>
      }
    >
      <RestoredNotice restored={kept.restored} />
      <StoryAvatar picture={avatarUrl} name={name} size={56} round />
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
