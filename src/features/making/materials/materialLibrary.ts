/*
 * Holds the state behind the material library: the loaded list, and separately the filter and
 * search text. visibleMaterials combines the two when the page renders, so a change of filter
 * needs no request. Deleting and renaming go to the service first and then edit the loaded list in
 * place. If either fails, the list is loaded again, since the service may have made the change.
 */
import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { type Page, router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { showSnack, tellFailure } from '@/ui/feedback'
import { deleteMaterial, fetchMaterials, renameMaterial } from './api'
import { type Material, type MaterialKind, materialErrorText } from './material'

export type MaterialFilter = 'all' | MaterialKind

export interface LibraryView {
  readonly filter: MaterialFilter
  /** The search text. Undefined while the search is closed. */
  readonly query: string | undefined
}

const tell = (error: unknown) => tellFailure(error, '', () => showSnack(materialErrorText(error), { error: true }))

/** The pictures and videos that the user has made. */
export function createMaterialLibrary(page: Pick<Page, 'alive'>) {
  const materials = asyncHolder(fetchMaterials)
  const view = stateHolder<LibraryView>({ filter: 'all', query: undefined })
  /**
   * Changes the list. `set` also discards the answer of a running request, which may still contain deleted materials.
   */
  const change = (edit: (all: readonly Material[]) => readonly Material[]) => materials.set((all = []) => edit(all))

  // Waits until the opened page is done, then reloads, because the user may have saved something
  // new there. Skipped if the library has been closed meanwhile.
  const openCreator = async (opening: () => Promise<unknown>) => {
    haptic('selection')
    await opening()
    if (page.alive) await materials.refresh()
  }
  return {
    materials,
    view: view as Watchable<LibraryView>,
    setFilter(filter: MaterialFilter) {
      haptic('selection')
      view.patch({ filter })
    },
    setQuery: (query: string) => view.patch({ query }),
    // An empty string opens the search and undefined closes it. Closing drops the text, so the
    // list is no longer narrowed by it.
    toggleSearch: () => view.set((old) => ({ ...old, query: old.query === undefined ? '' : undefined })),
    async refresh() {
      await materials.refresh()
      // A failed load is read from the state here, since the holder keeps the error.
      const { error } = materials.state.get()
      if (error && page.alive) tell(error)
    },
    createPicture: () => openCreator(() => router.push('/createImage', 0)),
    animate: (picture?: string) =>
      openCreator(() => (picture ? router.push('/creatorVideo', picture) : router.push('/creatorVideo'))),
    async remove({ id }: Material) {
      try {
        await deleteMaterial(id)
        change((all) => all.filter((other) => other.id !== id))
        showSnack('已删除')
      } catch (error) {
        tell(error)
        // the material may have been deleted anyway
        if (page.alive) void materials.refresh()
      }
    },
    /** Throws if the service refuses. */
    async rename({ id }: Material, name: string) {
      // Rethrowing skips the edit and the snack below, and leaves it to the caller to show the
      // failure.
      await renameMaterial(id, name).catch((error) => {
        if (page.alive) void materials.refresh()
        throw error
      })
      change((all) => all.map((other) => (other.id === id ? { ...other, name } : other)))
      showSnack('已改名')
    },
  }
}

export type MaterialLibrary = ReturnType<typeof createMaterialLibrary>

/**
 * Matches the name or the id, ignoring case and outer spaces: " CAT " finds "cat 1". A closed or
 * empty search becomes an empty string, which every text includes, so just the filter applies.
 */
export function visibleMaterials(all: readonly Material[], { filter, query = '' }: LibraryView): readonly Material[] {
  const wanted = query.trim().toLowerCase()
  return all.filter(
    ({ kind, name, id }) =>
      (filter === 'all' || kind === filter) && [name, id].some((text) => text.toLowerCase().includes(wanted)),
  )
}
