/*
 * Shows the user's materials in a grid with a type filter and a search, and either manages them or
 * lets the user choose one. The page creates one MaterialLibrary, which holds the list, filter and
 * query, and passes it down. The components read that state and send changes back through the
 * library's methods. A tap on a tile opens a sheet, and its result decides whether the page closes
 * with the chosen material.
 */
import { useHolder, useLoaded } from '@/core/holders'
import { usePage, usePageHolder } from '@/core/router'
import { haptic } from '@/platform/phone'
import { IconButton, Tappable } from '@/ui/buttons'
import { showSnack } from '@/ui/feedback'
import { FormSegmentedChoice } from '@/ui/form/FormChoices'
import { FormTextField } from '@/ui/form/FormTextField'
import { Icon, type IconName } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import { ProgressLine } from '@/ui/ProgressLine'
import { EmptyStateView, LoadErrorView } from '@/ui/states'
import styles from './MaterialLibraryPage.module.css'
import { MaterialTile } from './MaterialTile'
import { type Material, materialAddress, materialErrorText, toPicked } from './material'
import { createMaterialLibrary, type MaterialFilter, type MaterialLibrary, visibleMaterials } from './materialLibrary'
import { openMaterialSheet } from './materialSheets'

const PICKING = 1

/** The user's pictures and videos. With `mode` 1, the user chooses one for the page that opened this one. */
export default function MaterialLibraryPage({ mode }: { mode: number }) {
  const page = usePage()
  const library = usePageHolder((own) => createMaterialLibrary(own))
  // A list that is present is shown even if there is also an error, so the error view appears just
  // when there is nothing to show. Its retry refreshes the holder directly, without
  // library.refresh, which would report the same failure a second time in a snack.
  const { value: materials, error, loading } = useLoaded(library.materials)
  // An empty query also counts, because the field is open before anything is typed.
  const isSearching = useHolder(library.view, ({ query }) => query !== undefined)
  const isPicking = mode === PICKING

  const open = async (material: Material) => {
    haptic('light')
    // The sheet can stay open for a long time, so the page is checked again before it is closed
    // with a result. A falsy result from the sheet means that nothing was chosen.
    if (!(await openMaterialSheet(library, material, isPicking)) || !page.alive) return
    // A material without an address is of no use to the page that asked for it, so the library
    // stays open and another one can be chosen.
    if (materialAddress(material)) page.close(toPicked(material))
    else showSnack('素材地址为空，无法选择', { error: true })
  }
  return (
    <PageFrame
      title={isPicking ? '选择素材' : '素材库'}
      subtitle={materials ? `${materials.length} 个素材` : '形象图和动态图都在这里'}
      actions={
        <IconButton
          icon={isSearching ? 'search_off' : 'search'}
          label={isSearching ? '收起搜索' : '搜索'}
          onTap={library.toggleSearch}
        />
      }
      onRefresh={library.refresh}
      testId="material-library"
    >
      {materials ? (
        <>
          {loading && <ProgressLine label="刷新中" />}
          <Library library={library} materials={materials} isPicking={isPicking} onOpen={open} />
        </>
      ) : error ? (
        <LoadErrorView
          title="素材加载失败"
          message={materialErrorText(error)}
          retryLabel="重试"
          onRetry={() => void library.materials.refresh()}
        />
      ) : (
        <div className={styles.grid}>
          {Array.from({ length: 9 }, (_, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: nine equal boxes
            <div key={place} className={styles.skeleton} />
          ))}
        </div>
      )}
    </PageFrame>
  )
}

interface LibraryProps {
  library: MaterialLibrary
  materials: readonly Material[]
  /**
   * Hides the shortcuts above the list. An empty library still offers them, since there would be
   * nothing to choose.
   */
  isPicking: boolean
  onOpen: (material: Material) => void
}

/**
 * Chooses between the grid and three empty states, and their order matters. A search without a
 * match comes first, then a filter without a match, and last a library with no materials. With 12
 * pictures, the filter on video and no search text, the second one says 还没有动态素材.
 */
function Library({ library, materials, isPicking, onOpen }: LibraryProps) {
  const view = useHolder(library.view)
  const shown = visibleMaterials(materials, view)
  // A query of spaces filters nothing, so it mustn't lead to the message about changing the
  // keyword.
  const isSearching = Boolean(view.query?.trim())
  return (
    <div className={styles.content}>
      {view.query !== undefined && (
        <FormTextField
          value={view.query}
          onChange={library.setQuery}
          hint="搜素材名称"
          icon="search"
          autoFocus
          enterKeyHint="search"
          wholeWords
        />
      )}
      <MaterialTypeFilter materials={materials} value={view.filter} onChange={library.setFilter} />
      {!isPicking && materials.length > 0 && <CreateShortcuts library={library} />}
      {shown.length > 0 ? (
        <div className={styles.grid}>
          {shown.map((material) => (
            <MaterialTile key={material.id} material={material} onTap={() => onOpen(material)} />
          ))}
        </div>
      ) : isSearching ? (
        <EmptyStateView icon="search_off" title="没找到相关素材" message="换个关键词试试" />
      ) : materials.length > 0 ? (
        <EmptyStateView icon="perm_media" title={`还没有${view.filter === 'video' ? '动态' : '静态'}素材`} />
      ) : (
        <EmptyStateView
          icon="perm_media"
          title="素材库还是空的"
          message="AI 生成的形象、做好的动态图保存后都会出现在这里，创建智能体时可以直接选用"
        >
          <CreateShortcuts library={library} />
        </EmptyStateView>
      )}
    </div>
  )
}

interface MaterialTypeFilterProps {
  materials: readonly Material[]
  value: MaterialFilter
  onChange: (filter: MaterialFilter) => void
}

/**
 * The counts come from the whole list, not from what the filter and search leave over. Ten
 * materials with three videos give 全部 10, 静态 7 and 动态 3, whichever choice is selected.
 */
function MaterialTypeFilter({ materials, value, onChange }: MaterialTypeFilterProps) {
  // There are just two kinds, so the number of pictures is the rest.
  const videos = materials.filter(({ kind }) => kind === 'video').length
  return (
    <FormSegmentedChoice<MaterialFilter>
      label="素材类型"
      value={value}
      onChange={onChange}
      items={[
        { value: 'all', label: `全部 ${materials.length}` },
        { value: 'image', label: `静态 ${materials.length - videos}` },
        { value: 'video', label: `动态 ${videos}` },
      ]}
    />
  )
}

/**
 * Both shortcuts go through the library rather than the router, because the library reloads the
 * list when the user comes back.
 */
const CreateShortcuts = ({ library }: { library: MaterialLibrary }) => (
  <div className={styles.shortcuts}>
    <Shortcut icon="brush" title="AI 生成形象" subtitle="一句话出图" onTap={() => void library.createPicture()} />
    <Shortcut icon="animation" title="做动态图" subtitle="让图动起来" onTap={() => void library.animate()} />
  </div>
)

interface ShortcutProps {
  icon: IconName
  title: string
  subtitle: string
  onTap: () => void
}

const Shortcut = ({ icon, title, subtitle, onTap }: ShortcutProps) => (
  <Tappable className={styles.shortcut} onTap={onTap}>
    <Icon name={icon} size={22} />
    <b>{title}</b>
    <small>{subtitle}</small>
  </Tappable>
)
