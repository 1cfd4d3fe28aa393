import { isFailureTold } from '@/core/api'
import { stateHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { isOn, type StoredSwitch, storeOf } from '@/shared/switches'
import { showToast } from '@/ui/feedback'
import { fetchRankPublic, saveRankPublic } from './api'

/** A switch that is stored on this device. It can't be used before its value was read. */
export function createStoredSwitch(which: StoredSwitch, onMoved?: (value: boolean) => void, store = storeOf(which)) {
  const state = stateHolder({ value: which.first, loaded: false })
  void isOn(which, store)
    .catch(() => which.first)
    .then((value) => state.set({ value, loaded: true }))
  return {
    state,
    async toggle() {
      const { value, loaded } = state.get()
      if (!loaded) return
      state.patch({ value: !value })
      await store.write(which.key, !value)
      onMoved?.(!value)
    },
  }
}

/** Whether others see the user in the activity rankings. The service stores this. */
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
    /** If the setting couldn't be loaded, this loads it again instead of changing an unknown value. */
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
        // Users who have left the page think that it was saved, so they are told, too.
        if (!isFailureTold(error)) showToast(page.alive ? '设置保存失败，请稍后重试' : '活跃榜隐私设置保存失败')
      }
      state.patch({ saving: false })
    },
  }
}
