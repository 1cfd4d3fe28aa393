/*
 * Renders the footer under a story and turns each tap into a call on the shared play object. The
 * exported component shows either a closing panel, for a game that has ended or whose finale is
 * due, or a stack of turn status, action chips, text input and model price. The parts of that
 * stack receive only the play object and subscribe to play.controls themselves, so nothing about
 * the turn is handed down as props. They share isBusy as the test for whether a new action may
 * start. Results come back through the same holder, which redraws the parts.
 */
import { type Ref, useState } from 'react'
import { useHolder } from '@/core/holders'
import { chatModelsStatus } from '@/shared/models'
import { TalkInput } from '@/shared/talk/TalkInput'
import type { TextField } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { GameOptionsPanel } from '../game/GameOptionsPanel'
import { FinaleDuePanel, GameEndedPanel } from '../game/GamePanels'
import { inputHint, workingText } from '../labels'
import { findModel, turnPrice } from '../models'
import { isBusy, isGameSave } from '../playStore'
import type { StoryPlay } from '../storyPlay'
import { ComposerActionChip, FailedTurnBar } from './controls'
import styles from './StoryInputArea.module.css'
import { pickModel, pickResponder, pickTwistCard } from './sheets/pickers'

/**
 * Handed to the input field as its maxLength. Suggestions go through play.suggest and don't pass
 * this limit.
 */
const LONGEST_LINE = 2000

/** The area below the story: what the user can do next, or how a game has ended. */
export function StoryInputArea({ play, ref }: { play: StoryPlay; ref?: Ref<TextField> }) {
  const { save, progress, sending, switching, failedTurn, openingPlaying } = useHolder(play.controls)
  const { ending, game } = progress
  // The closing panel waits until the turn is over, a failure is dealt with and the opening has
  // played. Without the failedTurn check the retry bar would disappear, because only TurnStatus in
  // the other layout draws it. Switching is left out on purpose: the ended panel stays in place
  // and receives it as busy.
  const isResting = !sending && !failedTurn && !openingPlaying
  // An ending wins over a due finale, so with both set the ended panel is drawn. A save that isn't
  // a game keeps its input even after an ending.
  if (isGameSave(save) && isResting && (ending || game?.finaleDue))
    return (
      <footer className={styles.panel}>
        {ending ? (
          <GameEndedPanel
            ending={ending}
            busy={switching}
            onShowResult={() => void play.showResult()}
            onPlayAgain={() => void play.startNewCardGame()}
          />
        ) : (
          <FinaleDuePanel reason={game?.finaleReason} onEnter={() => void play.enterEnding()} />
        )}
      </footer>
    )
  return (
    <footer className={styles.panel}>
      <TurnStatus play={play} />
      <div className={styles.extras}>
        <ActionChips play={play} />
      </div>
      <InputRow play={play} ref={ref} />
      <div className={styles.extras}>
        <ModelCostChip play={play} />
      </div>
    </footer>
  )
}

/** The state of the last turn, or suggestions for the next one. */
function TurnStatus({ play }: { play: StoryPlay }) {
  // The whole state is kept because workingText and isBusy take it as one value.
  const state = useHolder(play.controls)
  const { save, sending, switching, failedTurn, openingPlaying, progress } = state
  const { suggestions } = progress
  // The order of these checks is a priority: running work hides a failure, and a failure hides the
  // suggestions. If sending is true while failedTurn is still set, the spinner is shown and no
  // second retry can be tapped.
  if (sending || switching)
    return (
      <p className={styles.working}>
        <Spinner size={14} />
        {workingText(state)}
      </p>
    )
  if (failedTurn)
    return (
      <FailedTurnBar turn={failedTurn} onRetry={() => void play.retryFailedTurn()} onGiveUp={play.dismissFailedTurn} />
    )
  if (openingPlaying || suggestions.length === 0) return null
  const suggest = (text: string) => void play.suggest(text)
  // Games hand their suggestions to a panel that can be switched off while busy. Other saves get
  // plain buttons that show the label but send the text.
  if (isGameSave(save)) return <GameOptionsPanel options={suggestions} enabled={!isBusy(state)} onSelect={suggest} />
  return (
    <div className={styles.suggestions} data-testid="story-suggestions">
      {suggestions.map(({ label, text }, place) => (
        <button
          key={`${label} ${text}`}
          type="button"
          onClick={() => suggest(text)}
          data-testid={`story-suggestion-${place}`}
        >
          {label} →
        </button>
      ))}
    </div>
  )
}

/**
 * Offers the turns that need no typing. With no save loaded there is nothing to act on, so it
 * draws nothing.
 */
function ActionChips({ play }: { play: StoryPlay }) {
  const state = useHolder(play.controls)
  const { save, progress, targetResponderId } = state
  if (!save) return null
  const isGame = isGameSave(save)
  // Stays undefined if nobody was picked or if the picked id isn't among the characters of this
  // save. The chip then shows its automatic label and has no clear button.
  const target = save.characters.find(({ agentId }) => agentId === targetResponderId)
  // Returns undefined while busy, which ComposerActionChip draws as a disabled button. Otherwise
  // it wraps the action so that its promise is dropped.
  const whenFree = (action: () => unknown) => (isBusy(state) ? undefined : () => void action())
  const twist = async () => {
    const kind = await pickTwistCard()
    // The sheet may yield no card, and the page may be gone by the time it closes. In both cases
    // no turn is started.
    if (kind && play.page.alive) await play.twist(kind)
  }
  // The chips depend on the kind of save. For example, a save that isn't a game, with two
  // characters, no cardType, storyType 'OPEN' and no ending yet, gets four: responder, continue,
  // twist and ending.
  return (
    <div className={styles.chips}>
      {!isGame && save.characters.length > 0 && (
        <ComposerActionChip
          icon={target ? 'person' : 'alternate_email'}
          label={target ? `@${target.name}` : save.cardType ? '自动选人回应' : '导演决定谁回应'}
          highlighted={target !== undefined}
          onClear={target && (() => play.addressTo(undefined))}
          onTap={whenFree(() => pickResponder(play))}
          testId="story-target"
        />
      )}
      <ComposerActionChip
        icon="play_arrow"
        label={save.cardType === 'GROUP' ? '让大家接着聊' : '继续'}
        onTap={whenFree(play.continueStory)}
        testId="story-continue"
      />
      {!save.cardType && (
        <ComposerActionChip icon="auto_fix_high" label="转折" onTap={whenFree(twist)} testId="story-twist" />
      )}
      {isGame && progress.game?.canFinishEarly && !progress.ending && (
        <ComposerActionChip
          icon="flag"
          label="结束这一局"
          onTap={whenFree(play.finishGame)}
          testId="card-finish-early"
        />
      )}
      {save.storyType === 'OPEN' && !progress.ending && (
        <ComposerActionChip icon="auto_stories" label="结局" onTap={whenFree(play.writeEnding)} testId="story-finale" />
      )}
    </div>
  )
}

function InputRow({ play, ref }: { play: StoryPlay; ref?: Ref<TextField> }) {
  const state = useHolder(play.controls)
  // Subscribed only for the send button, since TalkInput receives the holder itself. Text made of
  // spaces trims to nothing and leaves the button disabled.
  const text = useHolder(play.input)
  const busy = isBusy(state)
  return (
    <TalkInput
      ref={ref}
      text={play.input}
      hint={inputHint(state)}
      label="你的行动"
      maxLength={LONGEST_LINE}
      disabled={busy}
      className={styles.input}
      fieldClassName={styles.field}
      testId="story-input"
    >
      <button
        type="button"
        className={styles.send}
        aria-label="发送"
        disabled={busy || !text.trim()}
        data-testid="story-send"
        onClick={() => void play.sendLine()}
      >
        {state.sending ? <Spinner size={18} color="currentColor" /> : <Icon name="arrow_upward" size={21} />}
      </button>
    </TalkInput>
  )
}

/**
 * Shows the chosen model with its price per turn and opens the model picker. The tap does the same
 * thing whether prices are loaded, loading or absent; only the label changes.
 */
function ModelCostChip({ play }: { play: StoryPlay }) {
  const state = useHolder(play.controls)
  const isLoading = useHolder(chatModelsStatus) === 'loading'
  const model = findModel(state.models, state.chosenModelId)
  // True from the tap until pickModel has settled, so a second tap can't open another picker on
  // top of the first.
  const [isOpening, setOpening] = useState(false)
  const open = async () => {
    setOpening(true)
    await pickModel(play)
    setOpening(false)
  }
  return (
    <button
      type="button"
      className={styles.model}
      disabled={isBusy(state) || isOpening}
      onClick={() => void open()}
      data-testid="story-model-cost"
    >
      <Icon name="bolt" size={13} />
      {/* an unknown price must not look like a real one */}
      <span>
        {state.models.length > 0
          ? `${model.name} · ${turnPrice(model)}`
          : isLoading
            ? '正在加载价格…'
            : '价格未加载 · 点此重试'}
      </span>
      <Icon name="expand_more" size={14} />
    </button>
  )
}
