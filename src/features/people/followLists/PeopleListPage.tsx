/*
 * Draws a list of people with refresh, loading by page and error texts; the pages for fans and
 * followed users differ only in the props they pass. `load` goes into a paged holder that belongs
 * to the page, and each loaded person becomes a `PersonRow`.
 */
import { apiErrorTextOr } from '@/core/api'
import { type PagedHolder, pagedHolder } from '@/core/pagedHolder'
import { usePageHolder } from '@/core/router'
import { newlyBlocked } from '@/shared/people/blocked'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { LoadErrorView } from '@/ui/states'
import type { ListedPerson } from './listedPerson'
import styles from './PeopleListPage.module.css'
import { PersonRow } from './PersonRow'

interface PeopleListPageProps {
  title: string
  emptyText: string
  /** the button's label for users who aren't followed */
  followLabel: string
  /** shown if loading fails, instead of the error's own message */
  failedText?: string
  /**
   * Takes its result type from the option of `pagedHolder` itself, so both keep accepting the same
   * kind of result.
   */
  load: (page: number) => ReturnType<Parameters<typeof pagedHolder<ListedPerson>>[0]['load']>
}

export function PeopleListPage({ title, emptyText, followLabel, failedText, load }: PeopleListPageProps) {
  const list = usePageHolder((page) => {
    // A newly blocked user is removed from the loaded items without a new request. While nobody is
    // blocked, `blocked?.userId` is undefined and equals no id, so all rows stay. `onClose` ends
    // the watch, which would otherwise outlive the page.
    const people: PagedHolder<ListedPerson> = pagedHolder({ load, keyOf: ({ userId }) => userId })
    // blocking also ends that both follow each other
    page.onClose(
      newlyBlocked.watch(
        (blocked) => void people.edit((all) => all.filter(({ userId }) => userId !== blocked?.userId)),
      ),
    )
    return people
  })
  return (
    <PageFrame title={title} onRefresh={list.refresh}>
      <PagedList
        list={list}
        empty={<p className={styles.empty}>{emptyText}</p>}
        failed={(error, retry) => (
          <LoadErrorView
            message={failedText ?? apiErrorTextOr(error, '请稍后重试')}
            retryLabel="重试"
            onRetry={retry}
          />
        )}
      >
        {(people) => (
          <ul className={styles.list}>
            {people.map((person) => (
              <PersonRow key={person.userId} person={person} followLabel={followLabel} />
            ))}
          </ul>
        )}
      </PagedList>
    </PageFrame>
  )
}
