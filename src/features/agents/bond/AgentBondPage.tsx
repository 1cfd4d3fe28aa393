/*
 * Shows the user's history with an agent as a painted card, or a loading, error or empty view in
 * its place. The holders from createOpenedBond supply the bond, the pictures and the sharing
 * state, and the page draws itself from them. The card is one painting that plays its entrance
 * once, with the endlessly turning halo as a second painting on top.
 */
import { useEffect, useState } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useHolder, useLoaded } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { IconButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import { playFor } from '@/ui/painters/clock'
import { Painting } from '@/ui/painters/Painting'
import { OrbitArcsPainter } from '@/ui/painters/rings'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import styles from './AgentBondPage.module.css'
import { type AgentBond, daysKnown, hasBegun } from './agentBond'
import { BOND_CARD, BondCardPainter, HALO } from './BondCardPainter'
import { createOpenedBond } from './openedBond'

export default function AgentBondPage({ agentId }: { agentId: string }) {
  const opened = usePageHolder((page) => createOpenedBond(page, agentId))
  const { value: bond, error } = useLoaded(opened.bond)
  const isSharing = useHolder(opened.sharing)
  const drawBody = () => {
    if (bond && hasBegun(bond)) return <BondView bond={bond} opened={opened} />
    // An error only matters while there is no bond, so a bond that is already known stays visible
    // if a later refresh fails.
    if (!bond) {
      if (!error) return <LoadingView />
      const message = apiErrorTextOr(error, '请稍后重试')
      return <LoadErrorView message={message} onRetry={() => void opened.bond.refresh()} />
    }
    const message = '和 ta 聊上几句，这里就会记下你们之间的一切。'
    return <EmptyStateView icon="favorite_border" title="还没有开始" message={message} />
  }
  return (
    <PageFrame
      title="羁绊"
      actions={
        bond &&
        hasBegun(bond) && (
          <IconButton icon="share" label="分享" size={21} busy={isSharing} onTap={() => void opened.share()} />
        )
      }
    >
      {drawBody()}
    </PageFrame>
  )
}

const ENTRANCE = 1400
/**
 * An elapsed value of 5000 gives progress 1, and 7500 gives 1.5.
 */
const HALO_TURN = 5000
/** The progress increases without end: the two arcs turn at different speeds and would jump if it started again. */
const haloAt = (elapsed: number) => ({ progress: elapsed / HALO_TURN })
/**
 * Percentages keep the halo over the avatar at every card size. The square needs different values
 * for width and height because the card isn't square: 132 of 358 is about 36.9%, 132 of 448 about
 * 29.5%.
 */
const haloPlace = {
  left: `${(100 * HALO.left) / BOND_CARD.width}%`,
  top: `${(100 * HALO.top) / BOND_CARD.height}%`,
  width: `${(100 * HALO.side) / BOND_CARD.width}%`,
  height: `${(100 * HALO.side) / BOND_CARD.height}%`,
}

function BondView({ bond, opened }: { bond: AgentBond; opened: ReturnType<typeof createOpenedBond> }) {
  const pictures = useHolder(opened.pictures)
  const [entrance, setEntrance] = useState(0)
  // Returning the stop function ends the animation if the view goes away before the entrance is
  // over.
  useEffect(() => playFor(ENTRANCE, setEntrance).stop, [])
  const { agentName, affinity, level, messageCount, activityValue } = bond
  // The card is only pixels to a screen reader, so this label carries its content. It has the
  // final numbers from the start, while the painted ones still count up.
  const label = `${agentName || '这位角色'}，相识 ${daysKnown(bond)} 天，好感度 ${affinity}，等级 ${level}，对话 ${messageCount} 条，活跃值 ${activityValue}`
  return (
    <div className={styles.body}>
      <div
        className={styles.card}
        style={{ aspectRatio: `${BOND_CARD.width} / ${BOND_CARD.height}` }}
        role="img"
        aria-label={label}
      >
        <Painting paint={BondCardPainter} inputs={{ bond, ...pictures, entrance, hasHalo: false }} />
        <Painting paint={OrbitArcsPainter} inputs={haloAt} style={haloPlace} />
      </div>
      <aside className={styles.note}>
        <Icon name="info_outlined" size={16} />
        好感度每聊一句 +1，每天有上限；活跃值是这个角色在排行榜上的热度，你贡献的部分也算在里面。
      </aside>
    </div>
  )
}
