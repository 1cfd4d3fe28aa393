/*
 * Shows the current filter and sort order of the square and passes each choice on to the functions
 * in square. The bar keeps no state of its own: it reads the shared holders, so a change made
 * through changeFilter, changeSort or resetFilter comes back as a new render. Gender and tag are
 * chosen in sheets, card type and sort order directly in the bar.
 */
import { useHolder, useLoaded } from '@/core/holders'
import { Tappable } from '@/ui/buttons'
import { showSnack } from '@/ui/feedback'
import { Icon } from '@/ui/Icon'
import { showAppSheet } from '@/ui/sheets'
import styles from './AgentFilterBar.module.css'
import { AgentTagPicker } from './AgentTagPicker'
import { CardTypeFilterBar } from './CardTypeFilterBar'
import { FilterDropdownButton } from './FilterDropdownButton'
import { FilterOptionRow } from './FilterOptionRow'
import { FilterSheet } from './FilterSheet'
import { agentFilter, discoveryTags, GENDERS, hasActiveFilter, squareSort } from './filter'
import { SquareSortControl } from './SquareSortControl'
import { changeFilter, changeSort, resetFilter } from './square'

/** The filters and the sort order of the square. */
export function AgentFilterBar() {
  const filter = useHolder(agentFilter)
  const sort = useHolder(squareSort)
  const tags = useLoaded(discoveryTags)

  // The rows compare with the filter as it was when the sheet opened. That is enough, because a
  // choice closes the sheet before it changes the filter. Only the gender is passed on, not a
  // whole filter.
  const chooseGender = () =>
    showAppSheet(
      ({ close }) => (
        <FilterSheet title="选择智能体性别" onClose={close}>
          <div role="radiogroup" aria-label="性别" className={styles.options}>
            {GENDERS.map((gender) => (
              <FilterOptionRow
                key={gender}
                label={gender}
                selected={gender === filter.gender}
                onTap={() => {
                  close()
                  changeFilter({ gender })
                }}
              />
            ))}
          </div>
        </FilterSheet>
      ),
      { barrier: 0.45 },
    )

  // The sheet opens only once the tags are there. Until then a tap shows a message and asks for
  // them through ensure, so the user has to tap again later.
  const chooseTag = () => {
    const { value, loading } = tags
    if (!value) {
      showSnack(loading ? '标签加载中' : '标签加载失败，请稍后重试')
      return void discoveryTags.ensure()
    }
    // The picker gets the tag list of this moment; tags that load later don't reach an open sheet.
    // A tag of undefined, from the row for all tags, removes the tag filter.
    void showAppSheet(
      ({ close }) => (
        <AgentTagPicker
          tags={value}
          selected={filter.tag}
          onClose={close}
          onSelect={(tag) => {
            close()
            changeFilter({ tag })
          }}
        />
      ),
      { heightShare: 0.78 },
    )
  }
  return (
    <div className={styles.bar}>
      <CardTypeFilterBar value={filter.cardType} onChange={(cardType) => changeFilter({ cardType })} />
      <div className={styles.row}>
        <SquareSortControl value={sort} onChange={changeSort} />
        <div className={styles.choices}>
          <FilterDropdownButton
            title="性别"
            value={filter.gender === '全部' ? undefined : filter.gender}
            onTap={() => void chooseGender()}
          />
          <FilterDropdownButton title="标签" value={filter.tag} onTap={chooseTag} />
          {hasActiveFilter(filter) && (
            <Tappable className={styles.reset} onTap={resetFilter}>
              <Icon name="restart_alt" size={15} />
              重置筛选
            </Tappable>
          )}
        </div>
      </div>
    </div>
  )
}
