/*
 * Lets the user pick a plot twist, the character who answers next, or the model that writes the
 * story. Each picker opens a bottom sheet whose rows close it with a value, and the waiting
 * function continues with that value. The twist is returned to the caller, while the responder and
 * the model are written straight to the play. Those two look at the page again after waiting,
 * because the user may have left it in the meantime.
 */
import type { CSSProperties } from 'react'
import { parseWhole } from '@/core/json'
import { formatTokenPrices } from '@/shared/models'
import type { StoryCharacter } from '@/shared/stories'
import { showToast } from '@/ui/feedback'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { TWIST_KINDS, type TwistKind } from '../../../records/turns'
import { isModelLocked, type StoryModelChoice, turnPrice } from '../../models'
import type { StoryPlay } from '../../storyPlay'
import { StoryAvatar } from '../StoryAvatar'
import { SheetHeader } from './pieces'
import styles from './pieces.module.css'

/** Lets the user choose a twist for the plot. */
export const pickTwistCard = (): Promise<TwistKind | undefined> =>
  showAppSheet<TwistKind>(
    ({ close }) => (
      <AppBottomSheet floating padding="4px 14px 16px">
        <SheetHeader icon="auto_fix_high" title="打出一张剧情转折" note="导演会在这一幕里让它真的发生，按一轮扣能量" />
        <div className={styles.tiles}>
          {TWIST_KINDS.map((kind) => (
            <button
              key={kind.id}
              type="button"
              className={styles.tile}
              style={{ '--primary': kind.primary, '--secondary': kind.secondary } as CSSProperties}
              data-testid={`twist-${kind.id}`}
              onClick={() => close(kind)}
            >
              <strong>{kind.label}</strong>
              <span>{kind.description}</span>
            </button>
          ))}
        </div>
      </AppBottomSheet>
    ),
    { careful: true },
  )

interface ResponderOptionRowProps {
  /** Undefined if the narrator decides. */
  character?: StoryCharacter
  selected: boolean
  onTap: () => void
}

/**
 * The data attribute is an empty string or undefined, not a boolean. React would write false as
 * the text "false", and a style that matches the mere presence of the attribute would then apply
 * to unselected rows too.
 */
const ResponderOptionRow = ({ character, selected, onTap }: ResponderOptionRowProps) => (
  <button type="button" className={styles.option} data-selected={selected ? '' : undefined} onClick={onTap}>
    {character ? (
      <StoryAvatar picture={character.avatarUrl} name={character.name} size={30} round />
    ) : (
      <Icon name="auto_awesome" size={30} />
    )}
    <span className={styles.optionWords}>{character ? `@${character.name}` : '导演决定谁回应'}</span>
    {selected && <Icon name="check" size={20} />}
  </button>
)

/** Lets the user choose who answers the next line. */
export async function pickResponder(play: StoryPlay): Promise<void> {
  const { save, targetResponderId } = play.state.get()
  // An empty string stands for the narrator's choice and differs from undefined, which means that
  // nothing was picked. The first row is therefore selected whenever no target id is set.
  const chosen = await showAppSheet<string>(({ close }) => (
    <AppBottomSheet floating padding="4px 14px 16px">
      <SheetHeader icon="alternate_email" title="谁来回应" note="默认由导演根据剧情安排" />
      <ResponderOptionRow selected={!targetResponderId} onTap={() => close('')} />
      {save?.characters.map((character) => (
        <ResponderOptionRow
          key={character.agentId}
          character={character}
          selected={character.agentId === targetResponderId}
          onTap={() => close(character.agentId)}
        />
      ))}
    </AppBottomSheet>
  ))
  // Compares with undefined instead of testing for truth, because the empty string has to reach
  // addressTo to clear an earlier target.
  if (chosen !== undefined && play.page.alive) play.addressTo(chosen)
}

interface ModelRowProps {
  model: StoryModelChoice
  selected: boolean
  onTap: () => void
}

/**
 * Locked models stay tappable, so that pickModel can explain why they can't be used.
 */
function ModelRow({ model, selected, onTap }: ModelRowProps) {
  // The lock wins over the selection: a locked model shows the lock icon even if it is the
  // selected one. Its price and pass details are replaced by the note about the missing
  // permission.
  const isLocked = isModelLocked(model)
  const pass = model.chatPassCovered ? '畅聊卡适用' : '畅聊卡不适用'
  // The small text needs pre-wrap, since it contains double spaces and, for unlocked models billed
  // by token, a line break before the token prices. HTML would otherwise collapse both.
  return (
    <button type="button" className={styles.option} data-locked={isLocked ? '' : undefined} onClick={onTap}>
      <Icon
        name={isLocked ? 'lock' : selected ? 'check_circle' : 'radio_button_unchecked'}
        size={22}
        color={selected ? undefined : 'var(--text-dim)'}
      />
      <span className={styles.optionWords}>
        {model.name}
        {model.exclusive && <i className={styles.badge}>专属</i>}
        <small style={{ whiteSpace: 'pre-wrap' }}>
          {isLocked ? '专属渠道模型  ·  暂无使用权限' : `${turnPrice(model)}  ·  ${pass}`}
          {!isLocked && model.billingMode === 'TOKEN' && `\n${formatTokenPrices(model)}`}
        </small>
      </span>
    </button>
  )
}

/** Lets the user choose the model that writes the next scenes. */
export async function pickModel(play: StoryPlay): Promise<void> {
  // Loads the list only if it is still empty, so later openings reuse the models already in the
  // state.
  if (play.state.get().models.length === 0) await play.loadModels()
  // Read after the wait, because a snapshot from before loadModels would still hold the empty
  // list.
  const { models, chosenModelId } = play.state.get()
  // Comes before the toast, so that a page which has been left doesn't report a failed load.
  if (!play.page.alive) return
  // A list that is still empty after loading is treated as a failure, and no empty sheet is
  // opened.
  if (models.length === 0) return showToast('模型列表加载失败，请稍后重试')
  const chosen = await showAppSheet<StoryModelChoice>(({ close }) => (
    <AppBottomSheet title="选择模型" padding="0 18px 12px" testId="story-models">
      <div className={styles.models}>
        {models.map((model) => (
          <ModelRow
            key={model.id}
            model={model}
            selected={parseWhole(model.id) === chosenModelId}
            onTap={() => close(model)}
          />
        ))}
      </div>
    </AppBottomSheet>
  ))
  if (!chosen || !play.page.alive) return
  // The lock is checked here because the sheet also closes with locked models. For those only a
  // toast appears and the earlier choice stays. Ids are parsed to whole numbers, as in the
  // comparison that marks the selected row, and an id that can't be parsed falls back to 1.
  if (isModelLocked(chosen)) showToast('这是专属模型，你还没有使用权限')
  else play.chooseModel(parseWhole(chosen.id) ?? 1)
}
