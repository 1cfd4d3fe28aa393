import { useHolder } from '@/core/holders'
import { type ScreenProps, usePageHolder } from '@/core/router'
import { isRomanceActive, type RomanceRelation } from '@/shared/microChat/records/romance'
import { ActionButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import { Spinner } from '@/ui/Spinner'
import { EmptyStateView } from '@/ui/states'
import { UnloadedView } from '@/ui/UnloadedView'
import { ActionsPanel } from './cards/ActionsPanel'
import { CapsCard } from './cards/CapsCard'
import { CoupleHeroCard } from './cards/CoupleHeroCard'
import { LevelCard } from './cards/LevelCard'
import styles from './RomancePage.module.css'
import { createRomance, type Romance } from './romance'

export default function RomancePage({ agentId }: ScreenProps<'/dezIVRomance'>) {
  const romance = usePageHolder((page) => createRomance(page, agentId))
  const { value: relation } = useHolder(romance.relation.state)
  return (
    <PageFrame title="情侣关系" onRefresh={relation && romance.refresh} className={styles.page} testId="romance-page">
      {relation ? (
        isRomanceActive(relation) ? (
          <Cards romance={romance} relation={relation} />
        ) : (
          <EmptyStateView icon="favorite_border" title="尚未缔结恋爱关系" />
        )
      ) : (
        <UnloadedView
          holder={{ state: romance.relation.state, refresh: romance.refresh }}
          failedText="情侣关系加载失败"
          icon="heart_broken"
          retryLabel="重新加载"
        />
      )}
    </PageFrame>
  )
}

function Cards({ romance, relation }: { romance: Romance; relation: RomanceRelation }) {
  const couple = useHolder(romance.header)
  return (
    <div className={styles.cards}>
      <CoupleHeroCard couple={couple} relation={relation} />
      <h2>互动</h2>
      <ActionsPanel romance={romance} agentName={couple.agentName} />
      <h2>亲密等级</h2>
      <LevelCard relation={relation} />
      <h2>今日成长上限</h2>
      <CapsCard caps={relation.dailyCaps} />
      <PartButton romance={romance} />
    </div>
  )
}

function PartButton({ romance }: { romance: Romance }) {
  const isParting = useHolder(romance.talk, (talk) => talk.isParting)
  const label = isParting ? '等待对方回应' : '申请解除恋爱关系'
  return (
    <ActionButton
      label={label}
      className={styles.part}
      testId="romance-part"
      onTap={isParting ? undefined : () => void romance.part()}
    >
      {isParting ? <Spinner size={18} color="currentColor" /> : <Icon name="heart_broken" size={19} />}
      {label}
    </ActionButton>
  )
}
