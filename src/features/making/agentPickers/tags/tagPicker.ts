import { stateHolder, type Watchable } from '@/core/holders'
import type { TagEntry } from '@/shared/records/references'
import { showToast } from '@/ui/feedback'

export const MOST_TAGS = 8
export const LONGEST_TAG = 8

const group = (title: string, prefix: string, names: string) => ({
  title,
  tags: names.split(' ').map((name, index): TagEntry => ({ key: `${prefix}_${index + 1}`, name })),
})

export const presetTagGroups = [
  group('性格特质', 'p', '温柔 高冷 傲娇 呆萌 毒舌 腹黑 开朗 内向 霸道 病娇'),
  group('身份设定', 'r', '青梅竹马 邻家女孩 校园学长 职场精英 古风侠客 赛博朋克 魔法师 吸血鬼 人工智能 偶像明星'),
  group('场景氛围', 's', '甜宠 治愈 悬疑 冒险 日常 虐恋 搞笑 热血'),
  group('功能类型', 'f', '情感陪聊 故事创作 知识百科 学习辅导 占卜塔罗 游戏互动 心理咨询'),
] as const

export const isCustomTag = ({ key }: TagEntry) => key.startsWith('custom_')

export interface TagPickerState {
  readonly selected: readonly TagEntry[]
  readonly input: string
}

const isFull = ({ selected }: TagPickerState) => selected.length >= MOST_TAGS
const isTaken = ({ selected, input }: TagPickerState) => selected.some(({ name }) => name === input.trim())

/**
 * The service may give a saved tag another id. Such a tag is recognized by its name, so that it is shown as selected
 * among the presets and can't be added a second time.
 */
function findPreset(tag: TagEntry): TagEntry {
  const presets = presetTagGroups.flatMap((group) => group.tags)
  return (!isCustomTag(tag) && presets.find(({ name }) => name === tag.name)) || tag
}

const namesOf = (tags: readonly TagEntry[]) => tags.map(({ name }) => name).join()

/** The length is measured in code units, as the service does. The input field counts characters instead. */
export function canAddTag(state: TagPickerState): boolean {
  const { length } = state.input.trim()
  return length >= 1 && length <= LONGEST_TAG && !isFull(state) && !isTaken(state)
}

/** Lets the user choose an agent's tags. If the agent already has more than eight, they are kept. */
export function createTagPicker(tags: readonly TagEntry[]) {
  const state = stateHolder<TagPickerState>({ selected: tags.map(findPreset), input: '' })
  let lastTime = 0
  const remove = ({ key }: TagEntry) =>
    state.set((old) => ({ ...old, selected: old.selected.filter((tag) => tag.key !== key) }))
  /** Adds the typed tag. Returns whether that was possible. */
  function submit(): boolean {
    const now = state.get()
    if (canAddTag(now)) {
      lastTime = Math.max(lastTime + 1, Date.now() * 1000)
      state.set({ selected: [...now.selected, { key: `custom_${lastTime}`, name: now.input.trim() }], input: '' })
      return true
    }
    if (isFull(now)) showToast('最多只能添加 8 个标签', { place: 'centre' })
    else if (isTaken(now)) showToast('该标签已存在', { place: 'centre' })
    return false
  }
  return {
    state: state as Watchable<TagPickerState>,
    setInput: (input: string) => state.patch({ input }),
    remove,
    toggle(tag: TagEntry) {
      const now = state.get()
      if (now.selected.some(({ key }) => key === tag.key)) remove(tag)
      else if (!isFull(now)) state.patch({ selected: [...now.selected, tag] })
    },
    submit,
    isChanged(): boolean {
      const { selected, input } = state.get()
      return input.trim() !== '' || namesOf(selected) !== namesOf(tags)
    },
    /** Returns the selected tags, including one that was typed but not added. */
    finish(): readonly TagEntry[] {
      if (state.get().input.trim()) submit()
      return state.get().selected
    },
  }
}

export type TagPicker = ReturnType<typeof createTagPicker>
