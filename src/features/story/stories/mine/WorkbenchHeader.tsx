/*
 * Draws the top of the workbench: a headline with a create button, and three counts. The counts
 * are taken on each render from the stories loaded so far, and `hasMore` goes along with each one
 * so that it can be shown as incomplete.
 */
import { isDraftLike, type StorySummary } from '@/shared/stories'
import { SecondaryButton } from '@/ui/buttons'
import { IconTile } from '@/ui/IconTile'
import { countLoaded } from '@/ui/text/countLoaded'
import styles from './workbench.module.css'

const WorkbenchStat = ({ label, count }: { label: string; count: string }) => (
  <div>
    <dt>{label}</dt>
    <dd>{count}</dd>
  </div>
)

interface WorkbenchHeaderProps {
  /**
   * All loaded stories, not just those of the selected tab.
   */
  stories: readonly StorySummary[]
  /** Not all stories are loaded yet. */
  hasMore: boolean
  onCreate: () => void
}

/** Shows how many stories the user has. Stories in review only count in the total. */
export function WorkbenchHeader({ stories, hasMore, onCreate }: WorkbenchHeaderProps) {
  // With 5 loaded stories, one of them in review, the total is 5 but the other two counts add up
  // to 4.
  const count = (has: (status: string) => boolean) =>
    countLoaded(stories.filter(({ status }) => has(status)).length, hasMore)
  return (
    <section className={styles.header}>
      <div className={styles.headline}>
        <IconTile icon="draw" size={42} />
        <div>
          <h2>创作工作台</h2>
          <p>管理故事、角色与开场内容</p>
        </div>
        <SecondaryButton label="新建" icon="add" height={36} expand={false} onTap={onCreate} />
      </div>
      <dl className={styles.stats}>
        <WorkbenchStat label="全部作品" count={count(() => true)} />
        <WorkbenchStat label="未发布" count={count(isDraftLike)} />
        <WorkbenchStat label="已发布" count={count((status) => status === 'PUBLISHED')} />
      </dl>
    </section>
  )
}
