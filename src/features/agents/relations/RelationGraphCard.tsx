/*
 * Shows an agent's relations as a card that can be folded open. The page's holder loads the graph,
 * and the card then takes one of three forms: nothing, a menu row that invites the author to
 * start, or the card with the network. Editing always goes through `relations.edit`, and a tap on
 * another agent opens that agent's page.
 */
import { useState } from 'react'
import { useHolder } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { TextButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { MenuGroupCard, MenuRow } from '@/ui/MenuRows'
import { fetchRelationGraph } from './api'
import { createPageGraph } from './pageGraph'
import styles from './RelationGraphCard.module.css'
import { RelationGraphView } from './RelationGraphView'

const GRAPH_HEIGHT = 300

/** The agent's relations to other agents, on its page. If there are none, only the author sees something here. */
export function RelationGraphCard({ agentId }: { agentId: string }) {
  const relations = usePageHolder((page) => createPageGraph(page, agentId, fetchRelationGraph))
  const graph = useHolder(relations.state)
  // The network is mounted only while the card is open, so folding it closes the canvas stage, and
  // opening it again starts a new one.
  const [isOpen, setOpen] = useState(false)
  // Hides the card while there is no graph, and also when the graph is empty and the viewer may
  // not edit it.
  if (!graph || (graph.edges.length === 0 && !graph.editable)) return null
  // Only someone who may edit gets here with an empty graph, so the row needs no further check.
  if (graph.edges.length === 0)
    return (
      <MenuGroupCard>
        <MenuRow
          icon="hub"
          title="设置角色关系图"
          subtitle="把你创作的角色连成关系网，展示在角色主页上"
          onTap={() => void relations.edit()}
        />
      </MenuGroupCard>
    )
  // The network also contains the agent of this page. A tap on it does nothing, as its page is
  // already open.
  const openAgent = (id: string) => {
    if (id !== agentId) void router.push('/modelInfo', id)
  }
  return (
    <section className={styles.card} data-open={isOpen ? '' : undefined}>
      <header className={styles.header}>
        <button type="button" className={styles.toggle} aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
          <Icon name="hub" size={20} color="var(--accent-light)" />
          <strong>角色关系网</strong>
          <span>{graph.nodes.length} 个角色</span>
          <Icon name="keyboard_arrow_down" size={22} className={styles.arrow} />
        </button>
        {graph.editable && <TextButton label="编辑" onTap={() => void relations.edit()} />}
      </header>
      <div className={styles.room}>
        <div className={styles.clip}>
          {isOpen && (
            <>
              <RelationGraphView {...graph} focusId={agentId} height={GRAPH_HEIGHT} onNodeTap={openAgent} />
              <p className={styles.hint}>拖动可以移动角色，点击其他角色进入它的主页</p>
            </>
          )}
        </div>
      </div>
    </section>
  )
}
