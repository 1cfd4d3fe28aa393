import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { type AgentCategory, fetchCategories } from '@/shared/agentCategories'
import type { DisplayRule } from '@/shared/displayRules'
import { createPictureField, type PictureFieldOptions } from '@/shared/pictureField'
import type { AgentDraft } from './agentDraft'

const MOST_RULES = 20

const ruleKey = ({ findRegex, replaceWith }: DisplayRule) => JSON.stringify([findRegex, replaceWith])

/** Puts rules behind those that are there. One that looks for the same and writes the same is the same rule. */
export function mergeRules(
  first: readonly DisplayRule[],
  more: readonly DisplayRule[],
  most = Number.POSITIVE_INFINITY,
): DisplayRule[] {
  const merged = [...first]
  const known = new Set(first.map(ruleKey))
  for (const rule of more) {
    if (merged.length >= most) break
    if (known.has(ruleKey(rule))) continue
    known.add(ruleKey(rule))
    merged.push(rule)
  }
  return merged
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
    /** Rules that came with a command. */
    importRules: (rules: readonly DisplayRule[]) =>
      draft.set((old) => ({ ...old, displayRules: mergeRules(old.displayRules, rules, MOST_RULES) })),
  }
}

export type AgentForm = ReturnType<typeof createAgentForm>
