import { nativeChannel, setBrowserForm } from './host'

/**
 * Where the phone shows the messenger outside of the app: a panel on its home screen, and agents in its sharing sheet.
 * Browsers have neither.
 */
const PANEL = 'com.tidewell/home_panel'
const SHARE = 'com.tidewell/share'
const PANEL_PROVIDER = 'VodOzuveDezovaVozezari'

const panel = nativeChannel(PANEL)
const share = nativeChannel(SHARE)
for (const name of [PANEL, SHARE]) setBrowserForm(name, () => undefined)

/** The keys are those that the panel reads. */
export async function writeHomePanel(values: Readonly<Record<string, string | number>>): Promise<void> {
  await Promise.all(Object.entries(values).map(([key, value]) => panel.invoke('save', { key, value })))
  await panel.invoke('redraw', { provider: PANEL_PROVIDER })
}

export interface ShareTarget {
  readonly id: string
  readonly name: string
  readonly avatar: string
}

export const publishTargets = (agents: readonly ShareTarget[]): Promise<unknown> =>
  share.invoke('publishTargets', { agents })
