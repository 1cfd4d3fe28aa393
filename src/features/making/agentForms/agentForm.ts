import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { type AgentCategory, fetchCategories } from '@/shared/agentCategories'
import type { DisplayRule } from '@/shared/displayRules'
import { createPictureField, type PictureFieldOptions } from '@/shared/pictureField'
import { showSnack } from '@/ui/feedback'
import type { AgentDraft } from './agentDraft'

const MOST_RULES = 20

const ruleKey = ({ findRegex, replaceWith }: DisplayRule) => JSON.stringify([findRegex, replaceWith])

/**
 * Adds new rules at the end, without duplicates. If an agent can't have that many, tells the user how many were left
 * out.
 */
export function addRules(first: readonly DisplayRule[], more: readonly DisplayRule[]): DisplayRule[] {
  const known = new Set(first.map(ruleKey))
  const added = more.filter((rule) => !known.has(ruleKey(rule)) && known.add(ruleKey(rule)))
  const free = Math.max(0, MOST_RULES - first.length)
  if (added.length > free) showSnack(`正则规则最多 ${MOST_RULES} 条，有 ${added.length - free} 条没装上`)
  return [...first, ...added.slice(0, free)]
}

/** The common part of the forms for new and existing agents. */
export function createAgentForm(
  page: Pick<Page, 'alive' | 'onClose'>,
  first: AgentDraft,
  pictureOptions: PictureFieldOptions,
) {
  const draft = stateHolder(first)
  const picture = createPictureField(page, { ...pictureOptions, url: first.pictureUrl })
  // a new picture also replaces the video
  picture.state.watch(({ url }) => {
    if (url !== draft.get().pictureUrl) draft.patch({ pictureUrl: url, videoUrl: '' })
  })
  const categories = asyncHolder(fetchCategories)
  void categories.ensure()

  const patch = (fields: Partial<AgentDraft>) => {
    draft.patch(fields)
    if (fields.pictureUrl !== undefined) picture.set(fields.pictureUrl)
  }
  return {
    draft: draft as Watchable<AgentDraft>,
    picture,
    categories,
    patch,
    /** Without `videoUrl`, an earlier video is removed. */
    setBackground: (pictureUrl: string, videoUrl = '') => patch({ pictureUrl, videoUrl }),
    addCategory(category: AgentCategory) {
      categories.set((all = []) => [...all, category])
      patch({ categoryId: category.id })
    },
    /** Reloads the categories and selects the one with this name. Returns false if there is none. */
    async chooseCategory(wanted: string): Promise<boolean> {
      await categories.refresh()
      const category = categories.state.get().value?.find(({ name }) => name === wanted)
      if (category) patch({ categoryId: category.id })
      return category !== undefined
    },
    /** Adds the display rules of an imported command. */
    importRules: (rules: readonly DisplayRule[]) => patch({ displayRules: addRules(draft.get().displayRules, rules) }),
  }
}

export type AgentForm = ReturnType<typeof createAgentForm>
