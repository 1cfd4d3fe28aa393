import { useHolder } from '@/core/holders'
import { AddItemButton } from '@/ui/form/AddItemButton'
import { FormIconButton } from '@/ui/form/FormButtons'
import { FormTag } from '@/ui/form/FormTag'
import { Icon } from '@/ui/Icon'
import { StoryAvatar } from '../play/view/StoryAvatar'
import type { createCastFlows } from './castFlows'
import styles from './editor.module.css'
import type { CastMember } from './storyDraft'
import type { StoryEditor } from './storyEditor'

interface CastSectionProps {
  editor: StoryEditor
  flows: ReturnType<typeof createCastFlows>
}

export function CastSection({ editor, flows }: CastSectionProps) {
  const cast = useHolder(editor.draft, (draft) => draft.cast)
  if (cast.length === 0)
    return (
      <AddItemButton
        icon="person_add"
        title="添加故事角色"
        subtitle="直接新建角色，或者选自己的智能体"
        large
        onTap={() => void flows.add()}
        testId="story-add-first-character"
      />
    )
  return (
    <div className={styles.cast}>
      {cast.map((member, index) => (
        <EditorCharacterCard
          key={member.id}
          member={member}
          onTap={() => void flows.edit(member)}
          onRemove={() => void flows.remove(member)}
          testId={`story-character-${index}`}
        />
      ))}
    </div>
  )
}

interface EditorCharacterCardProps {
  member: CastMember
  onTap: () => void
  onRemove: () => void
  testId: string
}

function EditorCharacterCard({ member, onTap, onRemove, testId }: EditorCharacterCardProps) {
  const { name, avatarUrl, introduction, role, secret, isAgent, publishable } = member
  const fallback = isAgent ? '沿用原始人设' : introduction.trim() || '点击完善头像和设定'
  return (
    <article className={styles.member} data-testid={testId}>
      <button type="button" className={styles.openMember} aria-label={`编辑 ${name}`} onClick={onTap} />
      <StoryAvatar picture={avatarUrl} name={name} size={48} round />
      <div className={styles.words}>
        <b>
          <span>{name}</span>
          {!isAgent && <FormTag text="新建角色" />}
          {isAgent && (
            <FormTag text={publishable ? '可发布' : '仅草稿'} color={publishable ? 'var(--mint)' : 'var(--error)'} />
          )}
        </b>
        <p data-own={role.trim() ? '' : undefined}>{role.trim() || fallback}</p>
        {secret.trim() && (
          <em>
            <Icon name="lock_outlined" size={12} />
            藏着一个秘密
          </em>
        )}
      </div>
      <Icon name="edit" size={16} color="var(--text-dim)" />
      <FormIconButton icon="close" label="移除角色" onTap={onRemove} />
    </article>
  )
}
