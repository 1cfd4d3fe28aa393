import { isFailureTold } from '@/core/api'
import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { userPrefs } from '@/core/userPrefs'
import { devicePrefs, type Prefs } from '@/platform/prefs'
import { showToast } from '@/ui/feedback'
import { fetchRankPublic, saveRankPublic } from './api'

interface StoredSwitch {
  readonly key: string
  /** What it stands at until somebody moves it. */
  readonly first: boolean
  /** One for each user; the others are the phone's own. */
  readonly isPersonal?: true
  readonly describe?: (value: boolean) => string
}

/** Read by the launch page. */
export const LAUNCH_ANIMATION: StoredSwitch = { key: 'play_app_launch_animation_every_time', first: false }

/** Read by the lists of recommended agents. */
export const RECOMMENDATIONS: StoredSwitch = {
  key: 'personalized_recommendation_enabled',
  first: true,
  isPersonal: true,
  describe: (value) => `${value ? '已开启' : '已关闭'}个性化推荐，下拉刷新广场生效`,
}

/** A switch that this device keeps. It can't be moved before its value was read. */
export function createStoredSwitch(
  { key, first, isPersonal, describe }: StoredSwitch,
  store: Pick<Prefs, 'readBool' | 'write'> = isPersonal ? userPrefs() : devicePrefs,
) {
  const state = stateHolder({ value: first, loaded: false })
  const restore = async () => {
    const value = await store.readBool(key).catch(() => undefined)
    state.set({ value: value ?? first, loaded: true })
  }
  void restore()
  return {
    state,
    async toggle() {
      const { value, loaded } = state.get()
      if (!loaded) return
      state.patch({ value: !value })
      await store.write(key, !value)
      if (describe) showToast(describe(!value))
    },
  }
}

/** Whether others see the user in the activity rankings; the service keeps it. */
export function createRankVisibility(page: Pick<Page, 'alive'>) {
  const state = stateHolder({ value: true, loaded: false, saving: false, failed: false })
  const load = async () => {
    state.patch({ failed: false })
    try {
      state.patch({ value: await fetchRankPublic(), loaded: true })
    } catch (error) {
      state.patch({ failed: true })
      if (page.alive && !isFailureTold(error)) showToast('活跃榜隐私设置加载失败')
    }
  }
  void load()
  return {
    state,
    /** After a load that failed it loads again: nobody moves a switch whose place isn't known. */
    async toggle() {
      const { value, loaded, saving, failed } = state.get()
      if (failed) return load()
      if (!loaded || saving) return
      state.patch({ value: !value, saving: true })
      try {
        await saveRankPublic(!value)
        if (page.alive) showToast(value ? '活跃榜排名已隐藏' : '活跃榜排名已公开')
      } catch (error) {
        state.patch({ value })
        // Whoever has left believes that it was saved.
        if (!isFailureTold(error)) showToast(page.alive ? '设置保存失败，请稍后重试' : '活跃榜隐私设置保存失败')
      }
      state.patch({ saving: false })
    },
  }
}
