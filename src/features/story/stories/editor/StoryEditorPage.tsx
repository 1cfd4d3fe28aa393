import { useHolder } from '@/core/holders'
import { router, shareAmongPages, useBackGuard, usePage, usePageHolder } from '@/core/router'
import { askForUnsaved } from '@/shared/askForUnsaved'
import { RestoredNotice } from '@/shared/restoredWork'
import { isDraftLike, storyTypeLabel } from '@/shared/stories'
import { IconButton, TextButton } from '@/ui/buttons'
import { FormMainButton, FormSecondaryButton } from '@/ui/form/FormButtons'
import { FormBottomBar, FormPage } from '@/ui/form/FormPage'
import { type EditorSection, FormSectionList } from '@/ui/form/FormSectionList'
import { LoadedForm } from '@/ui/form/LoadedForm'
import { confirmInDialog } from '@/ui/sheets'
import { CastSection } from './CastSection'
import { createCastFlows } from './castFlows'
import styles from './editor.module.css'
import { LookSection } from './LookSection'
import { OpeningsSection } from './OpeningsSection'
import { PlotSection } from './PlotSection'
import { StoryTextField } from './StoryTextField'
import { MOST_CHARACTERS, MOST_OPENING_LINES } from './storyDraft'
import { createStoryEditor, type StoryEditor } from './storyEditor'

const PUBLISH_LABELS: Record<string, string> = {
  PENDING_REVIEW: '审核中',
  PUBLISHED: '重新发布',
  REJECTED: '重新提交',
}

const wantsUnsaved = () => askForUnsaved('故事在别处改过')

/** The preview leads back to the editor, where the author expects the changes that aren't saved yet. */
const openEditor = shareAmongPages(
  (page, storyId) => createStoryEditor(page, { storyId, wantsUnsaved }),
  ({ revisit }) => revisit(),
)

/** Creates a story, or edits one of the user's own. */
export default function StoryEditorPage({ storyId: firstId }: { storyId: string | undefined }) {
  const { editor, flows } = usePageHolder((page) => {
    const made = firstId ? openEditor(page, firstId) : createStoryEditor(page, { storyId: undefined, wantsUnsaved })
    return { editor: made, flows: createCastFlows(page, made) }
  })
  const { phase, errorText, saving, storyId, fault } = useHolder(editor.state)
  const storyType = useHolder(editor.draft, (draft) => draft.storyType)
  const castCount = useHolder(editor.draft, (draft) => draft.cast.length)
  const lineCount = useHolder(editor.draft, (draft) => draft.openingLines.length)
  useBackGuard(editor.mayLeave)

  const sections: EditorSection[] = [
    {
      tabLabel: '信息',
      title: '故事信息',
      icon: 'description',
      description: '标题和介绍玩家能看到；场景设定只给导演看',
      content: <InformationFields editor={editor} />,
    },
    {
      tabLabel: '玩法',
      title: '玩法设定',
      icon: 'route',
      description: '决定导演怎么推进剧情',
      content: <PlotSection editor={editor} />,
    },
    {
      tabLabel: '视觉',
      title: '视觉与声音',
      icon: 'palette',
      description: '封面在广场展示，背景铺在故事聊天页',
      content: <LookSection editor={editor} />,
    },
    {
      tabLabel: '角色',
      title: '故事角色',
      required: true,
      icon: 'groups',
      description: '最多 8 位：直接新建，或者选你自己的智能体',
      trailing: (
        <TextButton
          label={`添加 ${castCount}/${MOST_CHARACTERS}`}
          height={34}
          onTap={castCount < MOST_CHARACTERS ? () => void flows.add() : undefined}
          testId="story-add-character"
        />
      ),
      content: <CastSection editor={editor} flows={flows} />,
    },
    {
      tabLabel: '开场',
      title: '开场对白与旁白',
      required: true,
      icon: 'chat',
      description: '玩家进入故事时先看到的旁白和对白',
      trailing: <span className={styles.count}>{`${lineCount}/${MOST_OPENING_LINES}`}</span>,
      content: <OpeningsSection editor={editor} />,
    },
  ]
  return (
    <FormPage
      title={storyId === undefined ? '创建故事' : '编辑故事'}
      tag={phase === 'ready' ? storyTypeLabel(storyType) : undefined}
      actions={phase === 'ready' && storyId !== undefined && <HeadActions editor={editor} storyId={storyId} />}
      notice={phase === 'ready' && <RestoredNotice restored={editor.restored} />}
      bottomBar={phase === 'ready' && <SaveBar editor={editor} />}
    >
      <LoadedForm phase={phase} errorText={errorText} saving={saving} onRetry={() => void editor.load()}>
        <FormSectionList sections={sections} goTo={fault} testId="story-editor-list" />
      </LoadedForm>
    </FormPage>
  )
}

const InformationFields = ({ editor }: { editor: StoryEditor }) => (
  <>
    <StoryTextField editor={editor} field="title" label="故事标题" required hint="给这个故事一个名字" maxLength={100} />
    <StoryTextField
      editor={editor}
      field="introduction"
      label="故事介绍"
      required
      hint="玩家进入前会看到这段内容"
      maxLength={5000}
      minLines={4}
      maxLines={8}
    />
    <StoryTextField
      editor={editor}
      field="sceneSetting"
      label="场景设定"
      required
      help="仅导演可见"
      hint="时间、地点、世界规则、人物关系、当前冲突与剧情边界"
      maxLength={4000}
      minLines={5}
      maxLines={10}
    />
  </>
)

function HeadActions({ editor, storyId }: { editor: StoryEditor; storyId: string }) {
  const page = usePage()
  const { saving, status, playCount } = useHolder(editor.state)
  const deleteStoryDraft = async () => {
    const isSure = await confirmInDialog({
      title: '删除草稿',
      // a story that was taken down is a draft, too, but still has players
      message: `删除后无法恢复，${playCount > 0 ? '已有用户存档将无法继续推进，' : ''}确定删除这篇草稿吗？`,
      icon: 'delete_outline',
      iconColor: 'var(--error)',
      yes: '删除',
      destructive: true,
    })
    if (isSure && page.alive && (await editor.remove())) page.close(true)
  }
  const preview = async () => {
    editor.tellPreviewed()
    const isDeleted = await router.push(`/stories/${encodeURIComponent(storyId)}`)
    if (isDeleted === true && page.alive) page.close(true)
  }
  return (
    <>
      {isDraftLike(status) && (
        <IconButton icon="delete_outline" label="删除草稿" onTap={saving ? undefined : () => void deleteStoryDraft()} />
      )}
      <TextButton label="预览" onTap={() => void preview()} />
    </>
  )
}

function SaveBar({ editor }: { editor: StoryEditor }) {
  const page = usePage()
  const { saving, status } = useHolder(editor.state)
  const isPublished = status === 'PUBLISHED'
  const save = async (publish: boolean) => {
    const story = await editor.save(publish)
    if (story) page.close(story)
  }
  const saveStoryAsDraft = async () => {
    const isSure =
      !isPublished ||
      (await confirmInDialog({
        title: '存为草稿',
        message: '已发布的故事存为草稿后会暂时从故事广场下架，重新发布后才会再次展示。',
        yes: '存为草稿',
      }))
    if (isSure && page.alive) await save(false)
  }
  return (
    <FormBottomBar
      note={
        <TextButton
          label="我的故事管理"
          height={30}
          onTap={saving ? undefined : () => void router.push('/stories/mine')}
        />
      }
    >
      <FormSecondaryButton
        icon="save"
        label={isPublished ? '存为草稿' : '存草稿'}
        onTap={saving ? undefined : () => void saveStoryAsDraft()}
        testId="story-save-draft"
      />
      <FormMainButton
        icon="publish"
        label={PUBLISH_LABELS[status] ?? '发布故事'}
        busy={saving}
        onTap={status === 'PENDING_REVIEW' ? undefined : () => void save(true)}
        testId="story-publish"
      />
    </FormBottomBar>
  )
}
