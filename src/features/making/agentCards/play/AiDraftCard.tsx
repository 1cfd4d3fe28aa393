import { useHolder } from '@/core/holders'
import { ActionButton } from '@/ui/buttons'
import { FormTag } from '@/ui/form/FormTag'
import { FormTextField } from '@/ui/form/FormTextField'
import { Icon } from '@/ui/Icon'
import type { AiDraft } from './aiDraft'
import styles from './play.module.css'
import { playCardTexts } from './playCardTexts'

export function AiDraftCard({ ai, isGame }: { ai: AiDraft; isGame: boolean }) {
  const { theme, drafting, remainingEnergy } = useHolder(ai.state)
  const texts = playCardTexts[isGame ? 'GAME' : 'GROUP']
  const rest = remainingEnergy === undefined ? '' : ` · 剩余 ${remainingEnergy} 能量`
  return (
    <section className={styles.ai}>
      <header>
        <Icon name="auto_awesome" size={18} color="var(--accent)" />
        <h2>AI 帮我写</h2>
        <span data-testid="card-ai-cost">
          <FormTag text="每次 2 能量" />
        </span>
      </header>
      <p>{texts.aiDescription}</p>
      <small data-testid="card-ai-cost-note">写好了才扣能量，没写成不扣{rest}</small>
      <div className={styles.aiRow}>
        <FormTextField
          value={theme}
          onChange={ai.setTheme}
          hint={texts.aiHint}
          maxLength={200}
          minLines={2}
          maxLines={4}
          compact
          testId="card-ai-theme"
        />
        <ActionButton
          label="生成 · 2 能量"
          className={styles.generate}
          busy={drafting}
          testId="card-ai-draft"
          onTap={() => void ai.run()}
        >
          <span>生成 · 2 能量</span>
        </ActionButton>
      </div>
    </section>
  )
}
