/*
 * Runs the search page, which switches between start content and results according to
 * `showsResults` in the controller's state. The typed text is local, while the controller, created
 * once per page, holds the search itself. Submitting passes the text to the controller, and the
 * back guard, the field and the finish button lead back to the start content.
 */
import { useDeferredValue, useRef, useState } from 'react'
import { useHolder } from '@/core/holders'
import { router, useBackGuard, usePageHolder } from '@/core/router'
import { IconButton } from '@/ui/buttons'
import { CrossFade } from '@/ui/CrossFade'
import { showSnack } from '@/ui/feedback'
import { PageRoom } from '@/ui/PageFrame'
import { SearchField } from '@/ui/SearchField'
import { renewHotAgents } from './hotAgents'
import styles from './SearchPage.module.css'
import { SearchResultsView } from './SearchResultsView'
import { SearchStartContent } from './SearchStartContent'
import { createSearchController } from './searchController'

/**
 * The search for agents and players. In its first frame, the page is still outside of the screen, so its content is
 * only rendered afterwards. This way, it opens without a delay.
 */
export default function SearchPage() {
  // The first render gets the initial value false. React then renders again in the background with
  // true, which mounts the content.
  const hasBegun = useDeferredValue(true, false)
  return <PageRoom>{hasBegun && <SearchContent />}</PageRoom>
}

function SearchContent() {
  const search = usePageHolder(() => createSearchController())
  usePageHolder(renewHotAgents)
  const state = useHolder(search.state)
  const [text, setText] = useState('')
  const field = useRef<HTMLInputElement & HTMLTextAreaElement>(null)
  const leaveField = () => field.current?.blur()

  function submitSearch(term: string) {
    // Trimming serves this check alone. `runSearch` receives the term as it was typed.
    if (!term.trim()) return showSnack('请输入搜索内容', { seconds: 2 })
    leaveField()
    void search.runSearch(term)
  }
  // The term is passed on directly, because `text` still has its old value in this render after
  // `setText`.
  const searchWithTerm = (term: string) => {
    setText(term)
    submitSearch(term)
  }

  // True lets the page close. While results are shown, the first step back is used up by returning
  // to the start content, and the next one leaves.
  useBackGuard(() => {
    if (!state.showsResults) return true
    setText('')
    leaveField()
    search.resetSearch()
    return false
  })

  /** When the user returns to the field after a search, it is emptied, and the search history is shown. */
  function startAnew() {
    // Without results, focusing must not touch the text, or a half-typed term would be lost.
    if (!state.showsResults) return
    setText('')
    search.resetSearch()
  }

  // Spaces alone count as no text, so the button then reads 取消.
  const hasText = text.trim() !== ''
  // Three cases: with text it searches, without text it closes the results, and on the start
  // content it leaves the page.
  const finish = () => {
    if (hasText) return submitSearch(text)
    leaveField()
    if (state.showsResults) search.resetSearch()
    else void router.back()
  }
  return (
    <>
      <header className={styles.bar}>
        <IconButton icon="arrow_back_ios_new" size={20} label="返回" onTap={() => void router.back()} />
        <SearchField
          ref={field}
          value={text}
          onChange={setText}
          onSubmit={() => submitSearch(text)}
          onFocus={startAnew}
          hint="搜索智能体、玩家..."
        />
        <button type="button" className={styles.finish} data-accent={hasText || undefined} onClick={finish}>
          {hasText ? '搜索' : '取消'}
        </button>
      </header>
      <main className={styles.body} onPointerDown={leaveField}>
        <CrossFade name={state.showsResults ? 'results' : 'start'} ms={250}>
          {state.showsResults ? (
            <SearchResultsView search={search} currentTab={state.currentTab} />
          ) : (
            <SearchStartContent searchWithTerm={searchWithTerm} />
          )}
        </CrossFade>
      </main>
    </>
  )
}
