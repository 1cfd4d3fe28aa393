import { useHolder } from '@/core/holders'
import { FormNotice } from '@/ui/form/FormNotice'
import { FormStepper } from '@/ui/form/FormStepper'
import { FormSwitchRow } from '@/ui/form/FormSwitchRow'
import { CardTextField } from '../editor/CardTextField'
import type { CardEditor } from '../editor/cardEditor'
import { allowLuckyBags, type LiveCard, MOST_BAG_COINS } from './liveCard'

interface SectionProps {
  editor: CardEditor<LiveCard>
}

/** Describes the streamer for the AI. */
export const StreamerSection = ({ editor }: SectionProps) => (
  <>
    <CardTextField
      editor={editor}
      field="topic"
      label="直播主题"
      hint="可选：比如「深夜情感树洞」「整活游戏实况」"
      maxLength={60}
    />
    <CardTextField
      editor={editor}
      field="setting"
      label="主播设定"
      required
      help="仅 AI 可见"
      hint="主播是谁、什么性格、直播风格、怎么挑弹幕回复、对礼物和福袋怎么反应"
      maxLength={4000}
      minLines={5}
      testId="live-setting"
    />
    <CardTextField
      editor={editor}
      field="openingRemarks"
      label="开播欢迎语"
      required
      hint="观众进直播间先看到的一句话"
      maxLength={1000}
      minLines={2}
      testId="live-opening"
    />
  </>
)

/** When the streamer speaks at the expense of the room's owner. */
export function InteractionSection({ editor }: SectionProps) {
  const autoWarmup = useHolder(editor.card, (card) => card.autoWarmup)
  const likeReply = useHolder(editor.card, (card) => card.likeReply)
  const acceptGifts = useHolder(editor.card, (card) => card.acceptGifts)
  const cost = useHolder(editor.card, (card) => card.segmentEnergyCost)
  const change = (fields: Partial<LiveCard>) => editor.change((card) => ({ ...card, ...fields }))
  return (
    <>
      <FormSwitchRow
        icon="local_fire_department"
        title="自动暖场"
        subtitle={`直播间有观众、但一段时间没人发弹幕时，主播会自己找话题聊天，不让直播间冷场。每说一段扣你 ${cost} 能量；没有观众时不说话、不扣。`}
        value={autoWarmup}
        onChange={(value) => change({ autoWarmup: value })}
        testId="live-auto-warmup"
      />
      <FormSwitchRow
        icon="thumb_up"
        title="点赞回复"
        subtitle={`观众点赞后，主播会念出名字感谢。每回应一段扣你 ${cost} 能量。`}
        value={likeReply}
        onChange={(value) => change({ likeReply: value })}
        testId="live-like-reply"
      />
      <FormSwitchRow
        icon="card_giftcard"
        title="收礼物"
        subtitle={`开启后观众可以给主播送礼，你能拿到礼物分成；主播收到礼物会说感谢语，每段扣你 ${cost} 能量。关闭后直播间不显示送礼按钮。`}
        value={acceptGifts}
        onChange={(value) => change({ acceptGifts: value })}
        testId="live-accept-gifts"
      />
      <FormNotice text="能量从你的账户扣；你的能量不够时主播会显示「休息中」，补充能量后自动恢复。" />
    </>
  )
}

export function LuckyBagSection({ editor }: SectionProps) {
  const isAllowed = useHolder(editor.card, (card) => card.allowLuckyBag)
  const most = useHolder(editor.card, (card) => card.luckyBagMax)
  return (
    <>
      <FormSwitchRow
        icon="redeem"
        title="允许主播发福袋"
        subtitle={isAllowed ? '主播可以在直播间发铜币福袋，领取条件由主播自己定' : '关闭后主播不会发福袋'}
        value={isAllowed}
        onChange={(value) => editor.change((card) => allowLuckyBags(card, value))}
        testId="live-allow-bag"
      />
      {isAllowed && (
        <>
          <FormStepper
            label="每次福袋最多多少铜币（1～100000）"
            value={most}
            onChange={(luckyBagMax) => editor.change((card) => ({ ...card, luckyBagMax }))}
            min={1}
            max={MOST_BAG_COINS}
            step={100}
            testId="live-bag-max"
          />
          <FormNotice text="这是单次福袋的上限，防止主播一次发太多。实际发多少由主播在直播里决定，钱从你预充的福袋池扣，池子空了就发不了。" />
        </>
      )}
    </>
  )
}
