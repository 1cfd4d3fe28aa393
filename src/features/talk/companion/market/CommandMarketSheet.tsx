import { useState } from 'react'
import { useHolder } from '@/core/holders'
import type { AgentCommand } from '@/shared/commands'
import type { DisplayRule } from '@/shared/displayRules'
import { FormSecondaryButton } from '@/ui/form/FormButtons'
import { FormSheet } from '@/ui/form/FormSheet'
import { TextInput } from '@/ui/form/TextInput'
import { Icon, type IconName } from '@/ui/Icon'
import { PagedList } from '@/ui/PagedList'
import { showAppSheet, showConfirmSheet } from '@/ui/sheets'
import { EmptyStateView } from '@/ui/states'
import type { MarketTab } from './api'
import styles from './CommandMarketSheet.module.css'
import { openCommandPublish } from './CommandPublishSheet'
import { SUBMITTED } from './commandForm'
import { type CommandMarketHolder, createCommandMarket, type MarketNotice } from './commandMarket'
import { confirmCommandImport } from './confirmCommandImport'
import { MarketCommandCard } from './MarketCommandCard'
import { buildImportDraft, type MarketCommand } from './marketCommand'

/** The imported command, and the display rules that format its output. */
export interface MarketImportResult {
  readonly command: AgentCommand
  readonly displayRules: readonly DisplayRule[]
}

export interface CommandMarketInput {
  /** How many more commands the agent can have. */
  freeSlots: number
  /** The names of the agent's commands. */
  existingCommandNames: ReadonlySet<string>
}

const TABS: readonly { value: MarketTab; label: string; icon: IconName; empty: [title: string, message?: string] }[] = [
  { value: 'square', label: '广场', icon: 'storefront', empty: ['广场还没有指令'] },
  {
    value: 'owned',
    label: '已获取',
    icon: 'inventory_2_outlined',
    empty: ['你还没有获取过指令', '去广场看看别人分享的'],
  },
  {
    value: 'mine',
    label: '我的发布',
    icon: 'campaign',
    empty: ['你还没有发布过指令', '把写好的指令分享出去，别人使用时你可以获得能量'],
  },
]

const SORTS = [
  { value: 'new', label: '最新' },
  { value: 'hot', label: '热门' },
] as const

const confirmUnlist = () =>
  showConfirmSheet({
    title: '下架这条指令？',
    message: '下架后别人在广场里看不到、也获取不了；已经获取过的人不受影响。之后可以随时重新上架。',
    confirmLabel: '下架',
    icon: 'remove_shopping_cart_outlined',
    confirmTestId: 'command-market-confirm-unpublish',
  })

const toResult = (acquired: MarketCommand): MarketImportResult => {
  const { name, description, prompt } = buildImportDraft(acquired)
  const id = `market_${Date.now() * 1000}`
  return {
    command: { id, name, description, prompt, energyCost: 2, enabled: true, order: 0 },
    displayRules: acquired.displayRules,
  }
}

/** The whole sheet scrolls, so it must return to the top when another tab is chosen. */
function startAtTop(list: HTMLElement | null) {
  list?.parentElement?.scrollTo(0, 0)
}

interface MarketSheetProps {
  market: CommandMarketHolder
  onClose: (result?: MarketImportResult) => void
}

function CommandMarketSheet({ market, onClose }: MarketSheetProps) {
  const { tab, notice } = useHolder(market.state)
  const publish = async () => {
    if (await openCommandPublish()) market.noteSubmitted(SUBMITTED)
    // the sheet may have found out that an earlier command has arrived after all
    else void market.list.renew({ quietly: true })
  }
  return (
    <FormSheet
      icon="storefront"
      title="指令广场"
      subtitle="用别人写好的指令，也可以把自己的发布出去"
      onClose={() => onClose()}
      testId="command-market"
      fills
    >
      <div className={styles.controls}>
        <div className={styles.chips} role="tablist">
          {TABS.map(({ value, label }) => (
            <button
              key={value}
              type="button"
              role="tab"
              className={styles.chip}
              aria-selected={tab === value}
              onClick={() => market.choose({ tab: value })}
            >
              {label}
            </button>
          ))}
        </div>
        {tab === 'square' && <SearchBar market={market} />}
        {tab === 'mine' && <FormSecondaryButton label="发布一条指令" icon="add" onTap={() => void publish()} />}
        {notice && <NoticeBar notice={notice} onClose={market.hideNotice} />}
      </div>
      <div key={tab} ref={startAtTop} className={styles.list}>
        <CommandList market={market} onClose={onClose} />
      </div>
    </FormSheet>
  )
}

function SearchBar({ market }: { market: CommandMarketHolder }) {
  const sort = useHolder(market.state, (state) => state.sort)
  // the keyword is kept while another tab is shown
  const [text, setText] = useState(() => market.state.get().keyword)
  return (
    <div className={styles.searchRow}>
      <div className={styles.search}>
        <Icon name="search" size={18} color="var(--text-dim)" />
        <TextInput
          value={text}
          onChange={(typed) => {
            setText(typed)
            market.search(typed)
          }}
          hint="搜索指令"
          label="搜索指令"
          enterKeyHint="search"
          wholeWords
        />
      </div>
      {SORTS.map(({ value, label }) => (
        <button
          key={value}
          type="button"
          className={styles.chip}
          aria-pressed={sort === value}
          onClick={() => market.choose({ sort: value })}
        >
          {label}
        </button>
      ))}
    </div>
  )
}

const NoticeBar = ({ notice, onClose }: { notice: MarketNotice; onClose: () => void }) => (
  <p className={styles.notice} role="status" data-success={notice.isSuccess ? '' : undefined}>
    <Icon name={notice.isSuccess ? 'check_circle' : 'error_outline'} size={17} />
    <span>{notice.text}</span>
    <button type="button" aria-label="关闭提示" onClick={onClose}>
      <Icon name="close" size={16} />
    </button>
  </p>
)

function CommandList({ market, onClose }: { market: CommandMarketHolder; onClose: MarketSheetProps['onClose'] }) {
  const { tab, busyId } = useHolder(market.state)
  const { icon = 'bolt', empty: [title = '', message] = [] } = TABS.find(({ value }) => value === tab) ?? {}
  const importCommand = async (command: MarketCommand) => {
    const acquired = await market.acquire(command)
    if (acquired) onClose(toResult(acquired))
  }
  const edit = async (command: MarketCommand) => {
    if (await openCommandPublish(command)) market.noteSubmitted('已保存，重新审核通过后会回到广场')
  }
  return (
    <PagedList list={market.list} empty={<EmptyStateView compact icon={icon} title={title} message={message} />}>
      {(commands) =>
        commands.map((command) => (
          <MarketCommandCard
            key={command.id}
            command={command}
            isPublication={tab === 'mine'}
            isOwn={market.isOwn(command)}
            busy={busyId === command.id}
            onImport={() => void importCommand(command)}
            onEdit={() => void edit(command)}
            onToggleListing={() => void market.toggleListing(command)}
          />
        ))
      }
    </PagedList>
  )
}

export function openCommandMarket(input: CommandMarketInput): Promise<MarketImportResult | undefined> {
  const { freeSlots, existingCommandNames } = input
  const market = createCommandMarket({
    freeSlots,
    confirmImport: (command, isOwn) => confirmCommandImport(command, isOwn, existingCommandNames),
    confirmUnlist,
  })
  return showAppSheet<MarketImportResult>(({ close }) => <CommandMarketSheet market={market} onClose={close} />, {
    heightShare: 0.88,
  }).finally(market.close)
}
