import { useHolder } from '@/core/holders'
import { type AiPricing, aiPricing } from '@/shared/pricing'
import type { ChatController } from '../../chatState'
import styles from './ChatFeatureStrip.module.css'
import { FeatureTile } from './FeatureTile'

/** The price of a feature. Closed features can still be tapped, and then tell the user that they are closed. */
function priceLine(
  pricing: AiPricing,
  feature: 'phoneInspection' | 'impression' | 'diary' | 'conversationStory',
): string {
  if (!pricing[`${feature}Enabled`]) return '暂未开放'
  return pricing[`${feature}FreeAvailable`] ? '首次免费' : `${pricing[`${feature}Cost`]} 能量`
}

const PICTURES = 'assets/images/features'

/** The tools panel: actions for the conversation, and what can be made from it. */
export function ChatFeatureStrip({ chat }: { chat: ChatController }) {
  const pricing = useHolder(aiPricing)
  const { tools } = chat
  return (
    <div className={styles.strip} data-testid="chat-tools">
      <FeatureTile icon="restart_alt" label="重置消息" isDestructive onTap={tools.resetChat} />
      <FeatureTile icon="cleaning_services" label="清空消息" isDestructive onTap={tools.clearChat} />
      <FeatureTile icon="flag" label="举报" isDestructive onTap={tools.reportAgent} />
      <FeatureTile
        icon="redeem"
        picture="assets/images/gifts/heart-candy.webp"
        label="送礼物"
        caption="写下心意"
        onTap={tools.sendGift}
      />
      <FeatureTile icon="rate_review" label="推荐 TA" caption="发帖安利" onTap={tools.openCreatePostForAgent} />
      <FeatureTile
        icon="phone_iphone"
        picture={`${PICTURES}/phone-inspection-pink-v3.png`}
        label="查手机"
        caption={priceLine(pricing, 'phoneInspection')}
        onTap={tools.openPhoneInspection}
      />
      <FeatureTile
        icon="face"
        picture={`${PICTURES}/character-impression-pink-v3.png`}
        label="查看印象"
        caption={priceLine(pricing, 'impression')}
        onTap={() => tools.openCharacterInsight('IMPRESSION')}
      />
      <FeatureTile
        icon="menu_book"
        picture={`${PICTURES}/character-diary-pink-v3.png`}
        label="查看日记本"
        caption={priceLine(pricing, 'diary')}
        onTap={() => tools.openCharacterInsight('DIARY')}
      />
      <FeatureTile
        icon="auto_stories"
        picture={`${PICTURES}/conversation-story-pink-v1.png`}
        label="对话转故事"
        caption={priceLine(pricing, 'conversationStory')}
        onTap={() => tools.openCharacterInsight('CONVERSATION_STORY')}
      />
    </div>
  )
}
