import { useHolder } from '@/core/holders'
import { usePage, usePageHolder } from '@/core/router'
import { startAgentCard } from '@/shared/agents'
import { checkReviewAfterCreate } from '@/shared/contentReview'
import type { CardType } from '@/shared/records/kinds'
import { type EditorSection, FormSectionList } from '@/ui/form/FormSectionList'
import { confirmInDialog } from '@/ui/sheets'
import { fetchPlayCard, type SavedCard, savePlayCard } from '../api'
import { CardEditorFrame } from '../editor/CardEditorFrame'
import { CardFaceSection } from '../editor/CardFaceSection'
import { createCardEditor, faceOf } from '../editor/cardEditor'
import { PublishingSection } from '../editor/PublishingSection'
import { AiDraftCard } from './AiDraftCard'
import { createAiDraft } from './aiDraft'
import { CharactersSection, MOST_CHARACTERS } from './CharactersSection'
import { checkPlayCard } from './checkPlayCard'
import { EndingsSection } from './EndingsSection'
import { MOST_ENDINGS, MOST_STATS, RoundsSection, StatsSection } from './GameSections'
import { OpeningsSection } from './OpeningsSection'
import { newPlayCard, type PlayCardKind, playCardToJson, readPlayCard } from './playCard'
import { playCardTexts } from './playCardTexts'
import { SceneSection } from './SceneSection'

const tellSaved = ({ pendingReview }: SavedCard, isNew: boolean) =>
  confirmInDialog({
    title: isNew ? '创建好了' : '已保存',
    message: pendingReview ? '已经提交审核，通过后会出现在广场。审核期间你自己可以先试玩。' : '已保存，仅自己可见。',
    no: '完成',
    yes: '试玩一下',
    yesTestId: 'card-editor-try',
  })

interface PlayCardEditorPageProps {
  cardType: CardType
  agentId: string | undefined
}

/** Creates or edits a group or a game. */
export default function PlayCardEditorPage({ cardType, agentId = '' }: PlayCardEditorPageProps) {
  const page = usePage()
  const kind: PlayCardKind = cardType === 'GAME' ? 'GAME' : 'GROUP'
  const { editor, ai } = usePageHolder((own) => {
    const made = createCardEditor(own, {
      agentId,
      first: newPlayCard(kind),
      fetch: fetchPlayCard,
      read: (data) => readPlayCard(data, kind),
      check: checkPlayCard,
      toJson: playCardToJson,
      send: savePlayCard,
      loadFailure: '卡片加载失败',
      cropTitles: { avatar: '裁剪卡片头像', background: '裁剪背景图' },
      keptName: `card-${kind}`,
    })
    return { editor: made, ai: createAiDraft(own, made) }
  })
  const isDrafting = useHolder(ai.state, ({ drafting }) => drafting)
  const fault = useHolder(editor.state, (state) => state.fault)
  const castCount = useHolder(editor.card, ({ cast }) => cast.length)
  const statCount = useHolder(editor.card, ({ stats }) => stats.length)
  const endingCount = useHolder(editor.card, ({ endings }) => endings.length)
  const texts = playCardTexts[kind]
  const isGame = kind === 'GAME'
  const { isNew } = editor

  const save = async () => {
    const saved = await editor.save()
    if (!saved) return
    const wantsToPlay = await tellSaved(saved, isNew)
    const review = saved.agentId ? await checkReviewAfterCreate(page, { agentId: saved.agentId }) : undefined
    const mayPlay = wantsToPlay && saved.agentId !== '' && (review?.canChat ?? true)
    if (!mayPlay) return page.close(true)
    if (!(await startAgentCard(saved.agentId, { page, replace: true }))) editor.endSaving()
  }

  const sections: EditorSection[] = [
    {
      tabLabel: '名片',
      title: '卡片名片',
      icon: 'badge',
      description: '广场和详情页展示的样子',
      content: <CardFaceSection editor={faceOf(editor)} texts={texts.face} />,
    },
    {
      tabLabel: '发布',
      title: '分类与可见范围',
      icon: 'public',
      content: (
        <PublishingSection editor={faceOf(editor)} publicText="审核通过后所有人都能看到、能玩" testId="card-public" />
      ),
    },
    { ...texts.sceneSection, icon: 'landscape', content: <SceneSection editor={editor} /> },
    ...(isGame
      ? ([
          { tabLabel: '回合', title: '回合与节奏', icon: 'timelapse', content: <RoundsSection editor={editor} /> },
          {
            tabLabel: '数值',
            title: '数值',
            icon: 'bar_chart',
            description: '2～6 个，每回合随玩家的选择变化，单回合最多变化范围的 30%',
            trailing: `${statCount}/${MOST_STATS}`,
            content: <StatsSection editor={editor} />,
          },
          {
            tabLabel: '结局',
            title: '结局',
            icon: 'flag',
            description: '结算时主持人按触发条件和最终数值选一个；隐藏结局玩家事先看不到',
            trailing: `${endingCount}/${MOST_ENDINGS}`,
            content: <EndingsSection editor={editor} />,
          },
        ] satisfies EditorSection[])
      : []),
    {
      ...texts.castSection,
      icon: 'groups',
      trailing: `${castCount}/${MOST_CHARACTERS}`,
      content: <CharactersSection editor={editor} />,
    },
    {
      tabLabel: '开场',
      title: '开场',
      icon: 'chat',
      description: '玩家进来时先看到的几句话，可以是旁白，也可以是角色开口',
      content: <OpeningsSection editor={editor} />,
    },
  ]
  return (
    <CardEditorFrame
      title={`${isNew ? '创建' : '编辑'}${texts.kind}`}
      tag={texts.tag}
      accent={texts.accent}
      editor={editor}
      publicNotice="公开的卡片要先审核，审核期间你自己可以先试玩"
      disabled={isDrafting}
      onSave={() => void save()}
      saveTestId="card-editor-save"
    >
      <FormSectionList
        testId="card-editor-list"
        header={<AiDraftCard ai={ai} isGame={isGame} />}
        sections={sections}
        goTo={fault}
      />
    </CardEditorFrame>
  )
}
