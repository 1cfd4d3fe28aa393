import type { CSSProperties } from 'react'
import { Tappable } from '@/ui/buttons'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormTag } from '@/ui/form/FormTag'
import { Icon, type IconName } from '@/ui/Icon'
import { showAppSheet } from '@/ui/sheets'
import styles from './CardKindSheet.module.css'
import type { CardKind } from './openCreationEntry'

interface KindChoice {
  kind: CardKind
  name: string
  description: string
  tags: readonly string[]
  icon: IconName
  color: string
}

const choices: readonly KindChoice[] = [
  {
    kind: 'SINGLE',
    name: '单人卡',
    description: '一个角色和你一对一聊天',
    tags: ['陪伴', '恋爱', '日常'],
    icon: 'person',
    color: 'var(--accent)',
  },
  {
    kind: 'GROUP',
    name: '多人卡',
    description: '2～5 位角色和你在同一个场景里，像群聊一样互动，角色之间也会互相接话',
    tags: ['合租', '宿舍', '修罗场'],
    icon: 'groups',
    color: 'var(--mint)',
  },
  {
    kind: 'GAME',
    name: '玩法卡',
    description: '模拟器、养成、闯关：每回合做选择，数值随之变化，触发事件，最后结算出结局和评级',
    tags: ['人生模拟', '经营', '生存'],
    icon: 'sports_esports',
    color: 'var(--gold)',
  },
  {
    kind: 'LIVE',
    name: '直播卡',
    description: '多人直播间：观众发弹幕，主播挑着回复（被回复才扣费），还能送礼物、抢福袋，像真的在直播',
    tags: ['直播', '打赏', '互动'],
    icon: 'live_tv',
    color: 'var(--rose)',
  },
]

/** Returns the chosen kind, or undefined if the user closed the sheet. */
export const askCardKind = () =>
  showAppSheet<CardKind>(({ close }) => (
    <FormSheet title="你想创建哪种卡？" subtitle="创建后不能更换类型" onClose={() => close()} testId="card-kind-sheet">
      <div className={styles.choices}>
        {choices.map((choice) => (
          <KindTile key={choice.kind} choice={choice} onTap={() => close(choice.kind)} />
        ))}
      </div>
    </FormSheet>
  ))

const KindTile = ({ choice, onTap }: { choice: KindChoice; onTap: () => void }) => (
  <Tappable
    className={styles.tile}
    style={{ '--tone': choice.color } as CSSProperties}
    onTap={onTap}
    testId={`card-type-${choice.kind}`}
  >
    <span className={styles.content}>
      <span className={styles.icon}>
        <Icon name={choice.icon} size={27} />
      </span>
      <span className={styles.words}>
        <span className={styles.name}>{choice.name}</span>
        <span className={styles.description}>{choice.description}</span>
        <span className={styles.tags}>
          {choice.tags.map((tag) => (
            <FormTag key={tag} text={tag} color={choice.color} />
          ))}
        </span>
      </span>
      <Icon name="chevron_right" size={22} color={choice.color} />
    </span>
  </Tappable>
)
