import { expect, test } from 'vitest'
import { chooseNext, inOrder, type PopupKind, type Scene } from './nextPopup'

const AT_HOME: Scene = {
  isReady: true,
  isBusy: false,
  home: 'fresh',
  dialog: 'none',
  hasBanner: false,
  hasTarget: false,
}

/** "!" after the name means that the popup must be answered, "…" that it isn't due yet. */
const queue = (...names: string[]) =>
  inOrder(
    names.map((name) => ({
      kind: name.replace(/[!…]/, '') as PopupKind,
      mustAnswer: name.endsWith('!'),
      isDue: !name.endsWith('…'),
    })),
  )

const chosen = (names: string[], scene: Partial<Scene>) => {
  const next = chooseNext(queue(...names), { ...AT_HOME, ...scene })
  return typeof next === 'object' ? next.kind : next
}

test.each<[what: string, waiting: string[], scene: Partial<Scene>, next: string | undefined]>([
  ['the most pressing comes first', ['checkIn', 'banner', 'announcement', 'urgent!'], {}, 'urgent'],
  ['what is not due holds up those behind it', ['announcement…', 'checkIn'], {}, undefined],
  ['but none before it', ['announcement…', 'urgent!'], {}, 'urgent'],
  ['on the way into the app nothing opens', ['urgent!'], { isReady: false, hasTarget: true }, undefined],

  ['elsewhere only what cannot wait', ['announcement', 'banner'], { home: 'elsewhere' }, 'banner'],
  ['elsewhere a check-in waits', ['checkIn'], { home: 'elsewhere' }, undefined],
  ['one dialog for each visit', ['announcement'], { home: 'used' }, undefined],
  ['and the check-in after it', ['announcement', 'checkIn'], { home: 'used' }, 'checkIn'],

  ['nothing comes between a question and its answer', ['urgent!'], { isBusy: true, home: 'elsewhere' }, undefined],
  ['what must be answered keeps all others away', ['urgent!', 'banner'], { dialog: 'mustAnswer' }, undefined],
  ['an open dialog is closed first', ['urgent!', 'banner'], { dialog: 'canWait' }, undefined],
  ['one that was left below another page', ['urgent!'], { dialog: 'below' }, 'urgent'],
  ['holds up only what can wait', ['checkIn'], { dialog: 'below' }, undefined],

  ['banners come one by one', ['banner', 'checkIn'], { hasBanner: true }, undefined],
  ['more pressing things open over one', ['update'], { hasBanner: true }, 'update'],

  ['a tapped banner leads on at once', ['announcement'], { hasTarget: true }, 'target'],
  ['also past an open dialog', [], { hasTarget: true, dialog: 'canWait' }, 'target'],
  ['never past what must be answered', ['urgent!'], { hasTarget: true }, 'urgent'],
  ['nor past that once it is open', [], { hasTarget: true, dialog: 'mustAnswer' }, undefined],
])('%s', (_, waiting, scene, next) => {
  expect(chosen(waiting, scene)).toBe(next)
})
