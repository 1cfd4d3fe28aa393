/*
 * Connects React to the canvas stage, which does the drawing and the dragging. The first effect
 * creates the stage once and closes it on unmount; the second hands it the graph. Their order
 * matters, because effects run from top to bottom and the stage must exist before it gets its
 * first graph.
 */
import { useEffect, useRef } from 'react'
import { createGraphStage, type StageInputs } from './graphStage'
import styles from './RelationGraphView.module.css'

interface RelationGraphViewProps extends StageInputs {
  height: number
}

/** A network of agents. The user can drag them, and a tap opens one. */
export function RelationGraphView({ height, nodes, edges, focusId, onNodeTap }: RelationGraphViewProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const stage = useRef<ReturnType<typeof createGraphStage>>(undefined)
  useEffect(() => {
    if (!canvas.current) return
    const opened = createGraphStage(canvas.current)
    stage.current = opened
    return opened.close
  }, [])
  // Runs again when one of these values has a new identity, so a callback created during rendering
  // reaches the stage with each render of the parent.
  useEffect(() => stage.current?.setGraph({ nodes, edges, focusId, onNodeTap }), [nodes, edges, focusId, onNodeTap])
  return (
    <canvas
      ref={canvas}
      className={styles.graph}
      style={{ height }}
      role="img"
      aria-label={nodes.map(({ agentName }) => agentName).join('、')}
    />
  )
}
