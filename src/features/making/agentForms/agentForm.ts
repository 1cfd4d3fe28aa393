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
 * Puts rules behind those that are there, as many as an agent may have, and tells how many were left out. One that looks
 * for the same and writes the same is the same rule.
 */
export function addRules(first: readonly DisplayRule[], more: readonly DisplayRule[]): DisplayRule[] {
  const known = new Set(first.map(ruleKey))
  const added = more.filter((rule) => !known.has(ruleKey(rule)) && known.add(ruleKey(rule)))
  const free = Math.max(0, MOST_RULES - first.length)
  if (added.length > free) showSnack(`正则规则最多 ${MOST_RULES} 条，有 ${added.length - free} 条没装上`)
  return [...first, ...added.slice(0, free)]
}

/** What the forms for a new agent and for one that is changed have in common: the draft and its pieces. */
export function createAgentForm(
  page: Pick<Page, 'alive' | 'onClose'>,
  first: AgentDraft,
  pictureOptions: PictureFieldOptions,
) {
  const draft = stateHolder(first)
  const picture = createPictureField(page, { ...pictureOptions, url: first.pictureUrl })
  // one that was picked takes the place of a film, too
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
    /** A still picture leaves no film behind. */
    setBackground: (pictureUrl: string, videoUrl = '') => patch({ pictureUrl, videoUrl }),
    addCategory(category: AgentCategory) {
      categories.set((all = []) => [...all, category])
      patch({ categoryId: category.id })
    },
    /** Looks for it among the latest ones, and answers whether it is there. */
    async chooseCategory(wanted: string): Promise<boolean> {
      await categories.refresh()
      const category = categories.state.get().value?.find(({ name }) => name === wanted)
      if (category) patch({ categoryId: category.id })
      return category !== undefined
    },
    /** Rules that came with a command. */
    importRules: (rules: readonly DisplayRule[]) => patch({ displayRules: addRules(draft.get().displayRules, rules) }),
  }
}

export type AgentForm = ReturnType<typeof createAgentForm>
