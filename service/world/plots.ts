/**
 * The plot of a sample story. It is read from a text file in "plots/", which consists of these blocks:
 *
 *     你：the player's role
 *     NAME：the role of a character whom the player already knows
 *
 *     # TITLE of a chapter (open stories have no chapters)
 *     > GOAL of the chapter, for the narrator
 *
 *     @ PLACE of a scene
 *     the narrator's text
 *     NAME：what this character says
 *     - LABEL｜what the player says or does｜its result, for the narrator (two such choices)
 *
 *     = KIND TITLE of an ending
 *     its summary, which the narrator tells first
 *     its last text, which open stories only tell when the player asks for an ending
 *
 * The first scene is the story's opening. The choice in the last scene decides which of the two endings follows.
 */
export interface Plot {
  readonly playerRole: string
  /** By name. */
  readonly relations: Readonly<Record<string, string>>
  readonly chapters: readonly { readonly title: string; readonly goal: string }[]
  readonly scenes: readonly Scene[]
  readonly endings: readonly PlotEnding[]
}

export interface Scene {
  /** From 1. */
  readonly chapter: number
  readonly place: string
  readonly told: string
  readonly speaker: string
  readonly says: string
  readonly choices: readonly Choice[]
}

export interface Choice {
  readonly label: string
  readonly text: string
  /** Told at the beginning of the next scene, and noted as what has happened so far. */
  readonly deed: string
}

export interface PlotEnding {
  readonly kind: string
  readonly title: string
  readonly summary: string
  readonly told: string
}

/** Replaces an agent's id for texts of the narrator. */
export const NARRATOR = '__STORY_NARRATOR__'

const splitLine = (line: string): readonly [speaker: string, text: string] => {
  const end = line.indexOf('：')
  return [line.slice(0, end), line.slice(end + 1)]
}

function readChoice(line: string): Choice {
  const [label = '', text = '', deed = ''] = line.slice(2).split('｜')
  return { label, text, deed }
}

function readPlot(text: string): Plot {
  const roles: Record<string, string> = {}
  const chapters: Plot['chapters'][number][] = []
  const scenes: Scene[] = []
  const endings: PlotEnding[] = []
  for (const block of text.trim().split('\n\n')) {
    const [head = '', first = '', second = '', ...rest] = block.split('\n')
    const title = head.slice(2)
    if (head.startsWith('# ')) chapters.push({ title, goal: first.slice(2) })
    else if (head.startsWith('@ ')) {
      const [speaker, says] = splitLine(second)
      const chapter = Math.max(1, chapters.length)
      scenes.push({ chapter, place: title, told: first, speaker, says, choices: rest.map(readChoice) })
    } else if (head.startsWith('= ')) {
      const [kind = '', ...words] = title.split(' ')
      endings.push({ kind, title: words.join(' '), summary: first, told: second })
    } else Object.assign(roles, Object.fromEntries(block.split('\n').map(splitLine)))
  }
  const { 你: playerRole = '', ...relations } = roles
  return { playerRole, relations, chapters, scenes, endings }
}

const texts = import.meta.glob<string>('./plots/*.txt', { query: '?raw', import: 'default', eager: true })
const plots = new Map(Object.entries(texts).map(([path, text]) => [path, readPlot(text)]))

export const samplePlot = (name: string): Plot => plots.get(`./plots/${name}.txt`) as Plot
