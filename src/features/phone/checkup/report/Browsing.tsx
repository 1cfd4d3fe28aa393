/*
 * Shows the browsing history as titled groups, each with its own card of visits. groupVisits does
 * the reading and grouping, and the order of the groups and visits is kept as it comes.
 */
import type { JsonObject } from '@/core/json'
import { Icon } from '@/ui/Icon'
import styles from './Browsing.module.css'
import { joinParts, letterOf, ReportEmpty, ReportSection, RowCard, tintOf } from './pieces'
import { groupVisits, type Visit } from './visits'

const VisitRow = ({ visit }: { visit: Visit }) => {
  // A search has a magnifier, a fixed blue and the word "搜索" where a page has the letter, tint and
  // name of its site. The site of a search is therefore not shown.
  const { isSearch, title, site, note, time } = visit
  return (
    <div className={styles.visit} data-search={isSearch || undefined}>
      <span className={styles.badge} style={{ color: isSearch ? '#3b7ddd' : tintOf(site) }} aria-hidden="true">
        {isSearch ? <Icon name="search" size={18} /> : letterOf(site)}
      </span>
      <div className={styles.words}>
        <p className={styles.title}>{title}</p>
        <p className={styles.detail}>{joinParts(isSearch ? '搜索' : site, note)}</p>
      </div>
      <time>{time}</time>
    </div>
  )
}

export function Browsing({ payload }: { payload: JsonObject }) {
  // Spread into an array for length and map. The group names serve as keys, so they have to be
  // unique.
  const groups = [...groupVisits(payload)]
  return (
    <ReportSection>
      {groups.length === 0 && <ReportEmpty text="没有浏览记录" />}
      {groups.map(([name, visits]) => (
        <section key={name}>
          <h2 className={styles.heading}>{name}</h2>
          <RowCard rows={visits}>{(visit) => <VisitRow visit={visit} />}</RowCard>
        </section>
      ))}
    </ReportSection>
  )
}
