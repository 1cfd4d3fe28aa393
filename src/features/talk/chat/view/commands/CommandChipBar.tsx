/*
 * Draws the agent's commands as a bar of chips and passes taps and moves to the chat controller.
 * The commands, their order and whether one is running come from the chat.commands holder, so a
 * new order reaches the chips through it. runCommand gets the confirmation dialog as a callback,
 * which leaves it to the controller when to ask.
 */
import { useLayoutEffect, useRef } from 'react'
import { useHolder } from '@/core/holders'
import type { AgentCommand } from '@/shared/commands'
import { followReorder } from '@/ui/followReorder'
import { Icon } from '@/ui/Icon'
import type { ChatController } from '../../chatState'
import { commandReviewText } from '../../commands'
import styles from './CommandChipBar.module.css'
import { confirmCommand } from './CommandConfirmDialog'

/** The agent's commands. After a long press, the user can move one to another place. */
export function CommandChipBar({ chat }: { chat: ChatController }) {
  const state = useHolder(chat.commands)
  const list = useRef<HTMLDivElement>(null)
  const hasCommands = state.commands.length > 0
  // Without commands the bar isn't in the DOM, so the effect depends on hasCommands: it attaches
  // when the first command appears and isn't repeated when more are added. What followReorder
  // returns becomes the cleanup.
  useLayoutEffect(() => {
    if (!hasCommands || !list.current) return
    return followReorder(list.current, { axis: 'x', onMove: (from, to) => void chat.reorderCommands(from, to) })
  }, [hasCommands, chat])
  // Has to stay below the hooks, because React needs the same hooks in the same order on each
  // render.
  if (!hasCommands) return null
  return (
    <div ref={list} className={styles.bar} data-testid="command-chips">
      {state.commands.map((command, place) => (
        <CommandChip
          key={command.id}
          command={command}
          place={place}
          isEnabled={!state.isRunning}
          inReview={commandReviewText(state, command.id) !== undefined}
          onTap={() => void chat.runCommand(command, () => confirmCommand(command))}
        />
      ))}
    </div>
  )
}

interface CommandChipProps {
  command: AgentCommand
  place: number
  isEnabled: boolean
  /** The chip can still be tapped, and then says why the command can't be used yet. */
  inReview: boolean
  onTap: () => void
}

const CommandChip = ({ command, place, isEnabled, inReview, onTap }: CommandChipProps) => (
  <button
    type="button"
    className={styles.chip}
    data-faded={!isEnabled || inReview ? '' : undefined}
    data-testid={inReview ? `command-chip-review-${command.id}` : `command-chip-${command.id}-${place}`}
    disabled={!isEnabled}
    onClick={() => onTap()}
  >
    <Icon name={inReview ? 'hourglass_top' : 'auto_awesome'} size={13} color="var(--accent-light)" />
    {command.name}
  </button>
)
