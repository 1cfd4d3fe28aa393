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
  ['the most important popup opens first', ['checkIn', 'banner', 'announcement', 'urgent!'], {}, 'urgent'],
  ['a popup that is not due yet holds up less important ones', ['announcement…', 'checkIn'], {}, undefined],
  ['a popup that is not due yet does not hold up more important ones', ['announcement…', 'urgent!'], {}, 'urgent'],
  ['nothing opens before the user has entered the app', ['urgent!'], { isReady: false, hasTarget: true }, undefined],

  [
    'outside the home page, a banner opens but an announcement waits',
    ['announcement', 'banner'],
    { home: 'elsewhere' },
    'banner',
  ],
  ['outside the home page, the check-in waits', ['checkIn'], { home: 'elsewhere' }, undefined],
  [
    'an announcement waits if another dialog has opened during this visit',
    ['announcement'],
    { home: 'used' },
    undefined,
  ],
  [
    'the check-in may follow another dialog during the same visit',
    ['announcement', 'checkIn'],
    { home: 'used' },
    'checkIn',
  ],

  [
    'an urgent notice waits while a sheet or dialog is open',
    ['urgent!'],
    { isBusy: true, home: 'elsewhere' },
    undefined,
  ],
  ['nothing opens over a popup that must be answered', ['urgent!', 'banner'], { dialog: 'mustAnswer' }, undefined],
  ['an urgent notice waits while an optional popup is open', ['urgent!', 'banner'], { dialog: 'canWait' }, undefined],
  ['an urgent notice does not wait for a popup below another page', ['urgent!'], { dialog: 'below' }, 'urgent'],
  ['the check-in waits for a popup below another page', ['checkIn'], { dialog: 'below' }, undefined],

  ['the next banner waits while one is visible', ['banner', 'checkIn'], { hasBanner: true }, undefined],
  ['an update opens while a banner is visible', ['update'], { hasBanner: true }, 'update'],

  ['the page of a tapped banner opens before an announcement', ['announcement'], { hasTarget: true }, 'target'],
  ['the page of a tapped banner opens over an optional popup', [], { hasTarget: true, dialog: 'canWait' }, 'target'],
  ['an urgent notice opens before the page of a tapped banner', ['urgent!'], { hasTarget: true }, 'urgent'],
  [
    'the page of a tapped banner waits while a popup that must be answered is open',
    [],
    { hasTarget: true, dialog: 'mustAnswer' },
    undefined,
  ],
])('%s', (_, waiting, scene, next) => {
  expect(chosen(waiting, scene)).toBe(next)
})
