/*
 * Shows the product search, whose state lives in a ProductSearch holder made for the page. The
 * field, history, suggestions, sorting and filters call that holder and redraw from its state. The
 * body shows suggestions first, then the history until something was searched, and then the paged
 * results. Searches started from the field, a suggestion, the history or the retry button go
 * through run, while sorting and applied filters address the holder directly.
 */
import { useRef } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { IconButton, PrimaryButton, Tappable, TextButton } from '@/ui/buttons'
import { FormChoiceChips } from '@/ui/form/FormChoices'
import { FormSheet } from '@/ui/form/FormSheet'
import { FormSwitchRow } from '@/ui/form/FormSwitchRow'
import type { TextField } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { PagedList } from '@/ui/PagedList'
import { PageRoom } from '@/ui/PageFrame'
import { SearchField } from '@/ui/SearchField'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { showAppSheet } from '@/ui/sheets'
import { EmptyStateView, LoadErrorView } from '@/ui/states'
import type { SearchSort } from '../api'
import { ProductGrid } from '../browse/ProductCard'
import { ProductGridSkeleton } from '../browse/StoreSkeleton'
import { openProduct, useHandingOn } from '../product/openProduct'
import look from '../storeLook.module.css'
import styles from './ProductSearchPage.module.css'
import { createProductSearch, type ProductSearch, productHistory } from './productSearch'

const SORTS: readonly { value: SearchSort; label: string }[] = [
  { value: 'DEFAULT', label: '综合' },
  { value: 'SALES', label: '销量' },
  { value: 'PRICE_ASC', label: '价格↑' },
  { value: 'PRICE_DESC', label: '价格↓' },
]

interface SearchProps {
  search: ProductSearch
}

/**
 * The switches write to the shared search state at once, not to a draft. Closing the sheet without
 * applying therefore keeps the changed filters, and the next search uses them.
 */
function FilterSheet({ search, onClose }: SearchProps & { onClose: (isApplied?: boolean) => void }) {
  const { inStockOnly, agentShopsOnly } = useHolder(search.state)
  return (
    <div className={`${look.store} ${look.sheet}`}>
      <FormSheet
        title="筛选"
        onClose={() => onClose()}
        footer={<PrimaryButton label="应用筛选" onTap={() => onClose(true)} testId="micro-filter-apply" />}
      >
        <FormSwitchRow
          icon="inventory_2_outlined"
          title="只看有货"
          value={inStockOnly}
          onChange={(isOn) => search.setFilter('inStockOnly', isOn)}
        />
        <FormSwitchRow
          icon="auto_awesome"
          title="只看智能体小店"
          subtitle="买了会收到 TA 本人的回复"
          value={agentShopsOnly}
          onChange={(isOn) => search.setFilter('agentShopsOnly', isOn)}
        />
      </FormSheet>
    </div>
  )
}

/**
 * Waits for the sheet and repeats the search if the user applied the filters. Closing it another
 * way gives no true value, so the old results stay.
 */
async function chooseFilters(search: ProductSearch) {
  const isApplied = await showAppSheet<boolean>(({ close }) => <FilterSheet search={search} onClose={close} />)
  // The filters are already in the state, so search needs no arguments. Before a first search
  // there are no results to refresh.
  if (isApplied && search.state.get().hasSearched) void search.search()
}

function FilterBar({ search }: SearchProps) {
  const { sort, inStockOnly, agentShopsOnly } = useHolder(search.state)
  // sortBy is handed over without its object, as is write in the page below, so neither may depend
  // on "this". The filter icon is accented while at least one filter is on, because the switches
  // themselves are hidden in the sheet.
  return (
    <div className={styles.filters}>
      <FormChoiceChips label="排序" items={SORTS} value={sort} onChange={search.sortBy} />
      <IconButton
        icon="tune"
        size={20}
        color={inStockOnly || agentShopsOnly ? 'var(--accent)' : 'var(--text-dim)'}
        label="筛选"
        onTap={() => void chooseFilters(search)}
      />
    </div>
  )
}

function History({ onSearch }: { onSearch: (term: string) => void }) {
  // The history is shared through productHistory instead of belonging to this page's search, so
  // clearing it affects its other users too.
  const terms = useHolder(productHistory.state)
  if (terms.length === 0)
    return <EmptyStateView icon="search" title="想找点什么？" message="输入商品名或关键词，看看澜汀里有什么好东西。" />
  // The term serves as the key, which requires the history to hold no duplicates.
  return (
    <section className={styles.history}>
      <header>
        <h2>搜索历史</h2>
        <TextButton label="清空" height={36} onTap={() => void productHistory.clearSearchHistory()} />
      </header>
      <div>
        {terms.map((term) => (
          <Tappable key={term} className={styles.term} onTap={() => onSearch(term)}>
            <span>{term}</span>
          </Tappable>
        ))}
      </div>
    </section>
  )
}

/** Closes with what the user wants to do with a product that was found. */
export default function MicroProductSearchPage({ keyword = '' }: { keyword?: string }) {
  useHandingOn()
  // The holder gets the page's owner, through which it can stop pending work when the page closes.
  // A keyword that isn't blank starts a search right away.
  const search = usePageHolder((own) => createProductSearch(own, keyword))
  const { text, suggestions, hasSearched } = useHolder(search.state)
  const field = useRef<TextField>(null)
  // Without a term, this searches for the text in the field. The handlers of the field and the
  // buttons wrap the call, so an argument of theirs can't be mistaken for a term.
  const run = (term?: string) => {
    // Takes the focus from the field first, since a tapped suggestion or history term leaves the
    // user looking at results rather than typing.
    field.current?.blur()
    void search.search(term)
  }
  const draw = () => {
    // Suggestions must come before the check of hasSearched, or they would stay hidden when the
    // user types again after a search. Once the list is empty, the earlier content returns.
    if (suggestions.length > 0)
      return (
        <ul>
          {suggestions.map((suggestion) => (
            <li key={suggestion}>
              <Tappable className={styles.suggestion} onTap={() => run(suggestion)}>
                <Icon name="search" size={18} color="var(--text-dim)" />
                <span>{suggestion}</span>
              </Tappable>
            </li>
          ))}
        </ul>
      )
    if (!hasSearched) return <History onSearch={run} />
    // The list object itself is passed, so PagedList can follow its loading, failure and further
    // pages. Retrying starts a new search with the field's present text, which may differ from the
    // one that failed.
    return (
      <PagedList
        list={search.results}
        loading={<ProductGridSkeleton />}
        empty={<EmptyStateView icon="search_off" title="没有找到相关商品" message="换个关键词，或者去逛逛别的分类。" />}
        failed={(error) => (
          <LoadErrorView
            title="搜索失败"
            message={apiErrorTextOr(error, '网络不太好，换个词再试试')}
            retryLabel="重试"
            onRetry={() => run()}
          />
        )}
      >
        {(products) => <ProductGrid products={products} place="search" onOpen={openProduct} />}
      </PagedList>
    )
  }
  // The field takes the focus only if the page opened without a keyword, as otherwise a search is
  // already running. The filter bar appears with the first search.
  return (
    <PageRoom className={look.store} testId="micro-search">
      <header className={styles.bar}>
        <IconButton icon="arrow_back_ios_new" size={20} label="返回" onTap={() => void router.back()} />
        <SearchField
          ref={field}
          value={text}
          onChange={search.write}
          onSubmit={() => run()}
          hint="搜索商品"
          wholeWords
          autoFocus={keyword.trim() === ''}
          testId="micro-search-input"
        />
        <TextButton label="搜索" height={40} onTap={() => run()} />
      </header>
      {hasSearched && <FilterBar search={search} />}
      <ScrollArea className={styles.body}>{draw()}</ScrollArea>
    </PageRoom>
  )
}
