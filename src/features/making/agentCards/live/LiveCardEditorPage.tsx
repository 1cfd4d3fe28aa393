import { useHolder } from '@/core/holders'
import { usePage, usePageHolder } from '@/core/router'
import { checkReviewAfterCreate } from '@/shared/contentReview'
import { FormNotice } from '@/ui/form/FormNotice'
import { type EditorSection, FormSectionList } from '@/ui/form/FormSectionList'
import { askInDialog } from '@/ui/sheets'
import { fetchLiveCard, type SavedCard, saveLiveCard } from '../api'
import { CardEditorFrame } from '../editor/CardEditorFrame'
import { CardFaceSection, type FaceTexts } from '../editor/CardFaceSection'
import { createCardEditor, faceOf } from '../editor/cardEditor'
import { PublishingSection } from '../editor/PublishingSection'
import { InteractionSection, LuckyBagSection, StreamerSection } from './LiveSections'
import { checkLiveCard, liveCardToJson, NEW_LIVE_CARD, readLiveCard } from './liveCard'

const ACCENT = 'var(--rose)'

const FACE: FaceTexts = {
  avatar: '主播形象',
  background: '直播间背景',
  emptyBackground: '直播间背景',
  backgroundHint: '可选：竖版 9:16，进直播间后铺满；不传就用形象垫底',
  nameLabel: '主播名字',
  nameHint: '比如：深夜电台·小鹿',
  introductionHint: '这个直播间是干嘛的、来了能玩什么，观众在详情页会看到',
  mottoHint: '可选：一句话吸引观众，不填就用简介开头',
  key: 'live',
}

const tellSaved = ({ pendingReview }: SavedCard, isNew: boolean) =>
  askInDialog({
    title: isNew ? '直播卡创建好了' : '已保存',
    message: pendingReview ? '已经提交审核，通过后会出现在广场。' : '已保存，仅自己可见。',
    actions: [{ label: '完成', value: true }],
  })

/** Creates or edits a live room with an AI streamer. */
export default function LiveCardEditorPage({ agentId = '' }: { agentId: string | undefined }) {
  const page = usePage()
  const editor = usePageHolder((own) =>
    createCardEditor(own, {
      agentId,
      first: NEW_LIVE_CARD,
      fetch: fetchLiveCard,
      read: readLiveCard,
      check: checkLiveCard,
      toJson: liveCardToJson,
      send: saveLiveCard,
      loadFailure: '直播卡加载失败',
      cropTitles: { avatar: '裁剪主播形象', background: '裁剪直播间背景' },
      keptName: 'card-LIVE',
    }),
  )
  const fault = useHolder(editor.state, (state) => state.fault)
  const cost = useHolder(editor.card, (card) => card.segmentEnergyCost)
  const save = async () => {
    const saved = await editor.save()
    if (!saved) return
    await tellSaved(saved, editor.isNew)
    if (saved.agentId) await checkReviewAfterCreate(page, { agentId: saved.agentId })
    page.close(true)
  }
  const sections: EditorSection[] = [
    {
      tabLabel: '名片',
      title: '直播卡名片',
      icon: 'badge',
      description: '广场和详情页展示的样子',
      content: <CardFaceSection editor={faceOf(editor)} texts={FACE} />,
    },
    {
      tabLabel: '发布',
      title: '分类与可见范围',
      icon: 'public',
      content: (
        <PublishingSection editor={faceOf(editor)} publicText="审核通过后所有人都能进直播间" testId="live-public" />
      ),
    },
    {
      tabLabel: '主播',
      title: '主播设定',
      icon: 'mic',
      description: '主播是谁、直播什么、怎么和观众互动',
      content: <StreamerSection editor={editor} />,
    },
    {
      tabLabel: '互动',
      title: '主播互动',
      icon: 'forum',
      description: `下面这些都由你出能量（主播每说一段扣你 ${cost} 能量），按需要开关`,
      content: <InteractionSection editor={editor} />,
    },
    {
      tabLabel: '福袋',
      title: '福袋',
      icon: 'redeem',
      description: '允许的话，主播可以在直播间发铜币福袋给观众抢；钱从你预充的福袋池出（池子在直播间里充）',
      content: <LuckyBagSection editor={editor} />,
    },
  ]
  return (
    <CardEditorFrame
      title={`${editor.isNew ? '创建' : '编辑'}直播卡`}
      tag="多人直播间 · 弹幕 · 送礼 · 福袋"
      accent={ACCENT}
      editor={editor}
      publicNotice="公开的直播卡要先审核，审核通过后出现在广场"
      onSave={() => void save()}
      saveTestId="live-card-editor-save"
    >
      <FormSectionList
        goTo={fault}
        testId="live-card-editor-list"
        header={
          <FormNotice
            icon="live_tv"
            text="观众进直播间发弹幕，主播会挑着回复（被回复才扣费）。你可以让主播发福袋、观众送礼物，礼物收入有分成。"
          />
        }
        sections={sections}
      />
    </CardEditorFrame>
  )
}
