/*
 * Asks the user to confirm an import in a dialog that shows the command as it will look in the
 * agent, its price and possible problems. The texts come from `buildImportDraft`, so they are
 * already cut to the agent's limits. Closing the dialog with a button settles the promise that the
 * caller awaits; nothing is bought or imported here.
 */
import type { ReactNode } from 'react'
import { TextButton } from '@/ui/buttons'
import { FormNotice } from '@/ui/form/FormNotice'
import { AppDialog, showAppDialog } from '@/ui/sheets'
import styles from './confirmCommandImport.module.css'
import { buildImportDraft, type MarketCommand } from './marketCommand'

const Row = ({ label, children, costs }: { label: string; children: ReactNode; costs?: boolean }) => (
  <div className={styles.row} data-costs={costs ? '' : undefined}>
    <dt>{label}</dt>
    <dd>{children}</dd>
  </div>
)

/** Shows what would be imported and what it costs. Returns whether the user agrees. */
export async function confirmCommandImport(
  command: MarketCommand,
  isOwn: boolean,
  existingNames: ReadonlySet<string>,
): Promise<boolean> {
  const { owned, price, displayRules, promptLocked, commandPrompt } = command
  const draft = buildImportDraft(command)
  // Decides the button text and whether the price row is marked as a cost. A command for 3 energy
  // that is neither own nor owned gives "花 3 能量导入"; once it is owned, the same command gives
  // "导入到智能体".
  const isFree = isOwn || owned || price < 1
  const priceLabel = isOwn
    ? '你自己发布的，不扣能量'
    : owned
      ? '已拥有，不再扣能量'
      : price > 0
        ? `${price} 能量`
        : '免费'
  // If both texts were cut, only the name is mentioned. If neither was, this is false and the
  // warning is left out.
  const cutPart = draft.nameWasCut ? '按钮名' : draft.descWasCut && '按钮说明'
  // Entries whose condition fails are falsy and are skipped when rendering. The last one has no
  // condition, so at least one notice is shown.
  const warnings = [
    cutPart && `${cutPart}超过智能体指令的字数上限，导入后会截成上面显示的样子，可以在编辑页再改。`,
    existingNames.has(draft.name) &&
      `这个智能体已经有叫「${draft.name}」的指令了，导入后会有两个同名按钮，建议之后改个名。`,
    '导入后要点智能体页面的「保存」才会生效。',
  ]
  const answer = await showAppDialog<boolean>(
    ({ close }) => (
      <AppDialog
        title={command.title}
        actions={
          <>
            <TextButton label="再想想" color="var(--text-secondary)" onTap={() => close(false)} />
            <TextButton
              label={isFree ? '导入到智能体' : `花 ${price} 能量导入`}
              testId="command-market-confirm-import"
              onTap={() => close(true)}
            />
          </>
        }
      >
        <dl className={styles.rows}>
          <Row label="指令按钮">{draft.name}</Row>
          {draft.description && <Row label="按钮说明">{draft.description}</Row>}
          <Row label="价格" costs={!isFree}>
            {priceLabel}
          </Row>
          {displayRules.length > 0 && (
            <Row label="配套正则">{displayRules.length} 条，会对这个智能体的所有消息生效</Row>
          )}
        </dl>
        {warnings.map((text) => text && <FormNotice key={text} icon="warning_amber" accent="#f2b84b" text={text} />)}
        <h3 className={styles.label}>指令内容</h3>
        <p className={styles.prompt}>
          {promptLocked || !commandPrompt.trim() ? '获取后可以看到完整内容' : commandPrompt}
        </p>
      </AppDialog>
    ),
    { careful: true },
  )
  // Anything but an explicit `true` counts as declining.
  return answer === true
}
