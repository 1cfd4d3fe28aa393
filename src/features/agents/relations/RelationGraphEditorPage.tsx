/*
 * Lets the author manage the relations of an agent. One editor per page holds the graph, the
 * selectable agents and the busy flag, and the list, the preview and the sheet all work on it. The
 * body is chosen in a fixed order: loading or error without a graph, then the list, or a hint when
 * there are too few agents. Changes go through the editor, whose new state renders the page again.
 */
import { useHolder } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { IconButton, PrimaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import { confirmInDialog } from '@/ui/sheets'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import { openRelationSheet } from './RelationEditorSheet'
import styles from './RelationGraphEditorPage.module.css'
import { RelationGraphView } from './RelationGraphView'
import { createRelationEditor, type RelationEditor } from './relationEditor'
import { type RelationEdge, type RelationGraph, relationColor } from './relationGraph'

const GRAPH_HEIGHT = 260

export default function RelationGraphEditorPage({ agentId }: { agentId: string }) {
  // The editor belongs to the page and is passed on to the sheet, so a relation saved there shows
  // up here without another request by the page.
  const editor = usePageHolder(() => createRelationEditor(agentId))
  const { graph, selectable, loading, errorText, busy } = useHolder(editor.state)
  // A relation needs two ends: with 1 selectable agent there is neither a list nor an add button,
  // with 2 there are both. While the graph is missing, this is false too.
  const canLink = graph !== undefined && selectable.length > 1
  const drawBody = () => {
    // Loading and errors fill the page only as long as there is no graph. Once one is there, a
    // later reload or failure does not replace the list.
    if (!graph) {
      if (loading) return <LoadingView />
      return <LoadErrorView message={errorText} onRetry={() => void editor.load()} />
    }
    if (canLink) return <RelationList editor={editor} graph={graph} busy={busy} agentId={agentId} />
    // Tells how many agents the user has so far. The button below it opens the creation page and
    // calls `editor.load` when that push resolves, so a new agent can be counted.
    const message = `你目前有 ${selectable.length} 个`
    return (
      <EmptyStateView icon="hub" title="至少要有两个智能体才能建立关系" message={message}>
        <PrimaryButton label="创建智能体" onTap={() => void router.push('/createAgent').then(editor.load)} />
      </EmptyStateView>
    )
  }
  return (
    <PageFrame
      title="关系图"
      footer={
        canLink && (
          <div className={styles.footer}>
            <PrimaryButton
              label="添加关系"
              onTap={busy ? undefined : () => void openRelationSheet(editor, { fromAgentId: agentId })}
            />
          </div>
        )
      }
    >
      {drawBody()}
    </PageFrame>
  )
}

/**
 * `busy` is passed in so that the edit and delete buttons of each row lose their `onTap` while the
 * editor is working, just like the add button in the footer.
 */
interface RelationListProps {
  editor: RelationEditor
  graph: RelationGraph
  busy: boolean
  agentId: string
}

function RelationList({ editor, graph, busy, agentId }: RelationListProps) {
  // `focusAgentId` may be empty; then the preview is centred on the agent of the page.
  const { nodes, edges, focusAgentId } = graph
  // Asks first and names the label, since the row may be one of several between the same two
  // agents.
  const remove = async (edge: RelationEdge) => {
    const isSure = await confirmInDialog({
      title: '删除这条关系',
      message: `「${edge.label}」将从关系图里移除。`,
      yes: '删除',
      destructive: true,
    })
    // Without a clear yes nothing is sent. The row is not removed here; it goes when the editor's
    // graph changes.
    if (isSure) await editor.remove(edge)
  }
  return (
    <div className={styles.body}>
      <section className={styles.preview}>
        {edges.length > 0 ? (
          <RelationGraphView nodes={nodes} edges={edges} focusId={focusAgentId || agentId} height={GRAPH_HEIGHT} />
        ) : (
          <p>加一条关系，这里会显示关系网预览</p>
        )}
      </section>
      <h2 className={styles.heading}>
        关系列表<span>{edges.length}</span>
      </h2>
      {edges.length === 0 && <p className={styles.empty}>还没有任何关系</p>}
      <ul className={styles.list}>
        {edges.map((edge) => (
          <li key={edge.id} className={styles.row} style={{ '--tone': relationColor(edge.colorIndex) } as object}>
            <div className={styles.words}>
              <p className={styles.names}>
                <span>{editor.nameOf(edge.fromAgentId)}</span>
                <Icon name={edge.directed ? 'arrow_forward' : 'sync_alt'} size={15} />
                <span>{editor.nameOf(edge.toAgentId)}</span>
              </p>
              <p className={styles.label}>{edge.label}</p>
            </div>
            <IconButton
              icon="edit"
              label="编辑关系"
              size={19}
              onTap={busy ? undefined : () => void openRelationSheet(editor, edge)}
            />
            <IconButton
              icon="delete_outline"
              label="删除关系"
              size={19}
              onTap={busy ? undefined : () => void remove(edge)}
            />
          </li>
        ))}
      </ul>
    </div>
  )
}
