import { CardTextField } from '../editor/CardTextField'
import type { CardEditor } from '../editor/cardEditor'
import type { PlayCard } from './playCard'
import { playCardTexts } from './playCardTexts'

/** Describes the card's world for the AI. */
export function SceneSection({ editor }: { editor: CardEditor<PlayCard> }) {
  const { scene, roleHint } = playCardTexts[editor.card.get().kind]
  return (
    <>
      <CardTextField
        editor={editor}
        field="scene"
        {...scene}
        required
        help="仅 AI 可见"
        maxLength={4000}
        minLines={5}
        testId="card-scene"
      />
      <CardTextField
        editor={editor}
        field="playerRole"
        label="玩家的身份"
        hint={roleHint}
        maxLength={800}
        minLines={2}
      />
      <CardTextField
        editor={editor}
        field="rules"
        label="额外规则"
        help="仅 AI 可见"
        hint="可选：比如「每回合结尾留一个悬念」「不要替玩家做决定」"
        maxLength={2000}
        minLines={2}
      />
    </>
  )
}
