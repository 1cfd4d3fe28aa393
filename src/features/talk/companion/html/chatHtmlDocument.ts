import jqueryUrl from 'jquery/dist/jquery.min.js?url'
import { settings } from '@/core/settings'
import type { FramePage } from '@/shared/frames'
import type { ArgbColor } from '@/ui/form/color'
import { type AuthorContentOptions, prepareAuthorContent } from './authorContent'

export interface ChatHtmlInput extends AuthorContentOptions {
  readonly html: string
  readonly textColor: ArgbColor
  /** The reply is still being written. */
  readonly growing?: boolean
  /** The page fills its frame and scrolls. Otherwise it reports its height. */
  readonly pageMode?: boolean
  /** Space below the page. Only used in page mode. */
  readonly bottomInset?: number
}

/**
 * Shadows of cards reach about 19 px below them, but don't count towards the page's height. The space for them must be
 * inside the page: if it was added to the reported height, it would be measured again.
 */
const SHADOW_ROOM = 22

const SERIF_FONTS: readonly [family: string, weights: string, local: string][] = [
  [
    'Noto Serif SC',
    '100 500',
    'Noto Serif CJK SC, NotoSerifCJKsc-Regular, Source Han Serif SC, SourceHanSerifSC-Regular, STSongti-SC-Regular, Songti SC',
  ],
  [
    'Noto Serif SC',
    '600 900',
    'Noto Serif CJK SC Bold, NotoSerifCJKsc-Bold, Source Han Serif SC Bold, SourceHanSerifSC-Bold, STSongti-SC-Bold',
  ],
  ['Noto Serif TC', '100 500', 'Noto Serif CJK TC, NotoSerifCJKtc-Regular, Source Han Serif TC, STSongti-TC-Regular'],
  [
    'Noto Serif TC',
    '600 900',
    'Noto Serif CJK TC Bold, NotoSerifCJKtc-Bold, Source Han Serif TC Bold, STSongti-TC-Bold',
  ],
  [
    'Source Han Serif SC',
    '100 500',
    'Noto Serif CJK SC, NotoSerifCJKsc-Regular, SourceHanSerifSC-Regular, STSongti-SC-Regular',
  ],
  [
    'Source Han Serif SC',
    '600 900',
    'Noto Serif CJK SC Bold, NotoSerifCJKsc-Bold, SourceHanSerifSC-Bold, STSongti-SC-Bold',
  ],
]

/** Authors use the names of web fonts. Most phones have a similar serif font under another name. */
const serifFaces = SERIF_FONTS.map(([family, weights, local]) => {
  const sources = local.split(', ').map((name) => `local("${name}")`)
  return `@font-face{font-family:"${family}";font-weight:${weights};src:${sources.join(',')};}`
}).join('\n')

/**
 * Authors can override all of these rules except one: without `!important`, their own `display` rules would open closed
 * blocks.
 */
const COMMON_RULES = `a{color:inherit;text-decoration:underline;pointer-events:none;}
img{max-width:100%;height:auto;}
details{border:1px solid rgba(255,255,255,.16);border-radius:8px;padding:6px 10px;margin:4px 0;}
details summary{cursor:pointer;list-style:none;font-weight:600;padding:2px 0;-webkit-tap-highlight-color:transparent;}
details summary::-webkit-details-marker{display:none;}
details:not([open]) > *:not(summary){display:none !important;}
details summary::after{content:'▾';float:right;opacity:.55;}
details[open] summary::after{content:'▴';}
table{border-collapse:collapse;width:100%;}
th,td{border:1px solid rgba(255,255,255,.18);padding:5px 8px;}`

function writeFixedCss(input: ChatHtmlInput): string {
  const { textColor, viewportHeight, introMode, pageMode = false, bottomInset = 0 } = input
  const color = `#${(textColor & 0xffffff).toString(16).padStart(6, '0')}`
  const room = pageMode ? Math.ceil(bottomInset + SHADOW_ROOM) : SHADOW_ROOM
  return [
    'html,body{margin:0;background:transparent;-webkit-user-select:none;user-select:none;}',
    pageMode
      ? 'html{overflow-x:hidden !important;overflow-y:auto !important;}body{overflow:visible !important;}'
      : 'html,body{overflow:hidden;}',
    viewportHeight === undefined ? '' : `:root{--ci-vh:${viewportHeight.toFixed(1)}px;}`,
    `body{color:${color};font-size:14px;line-height:1.6;font-family:-apple-system,"PingFang SC","Microsoft YaHei",sans-serif;word-break:break-word;}`,
    // "flow-root" includes the last block's margin in the height
    `#__ci_root{display:flow-root;padding-bottom:${room}px;}`,
    COMMON_RULES,
    introMode ? serifFaces : '',
  ].join('\n')
}

/** Prepares an author's HTML and its styles for `tellFrame`. */
export function buildChatHtmlDocument(input: ChatHtmlInput): FramePage {
  const { scriptsAllowed, pageMode = false } = input
  const { body, authorCss } = prepareAuthorContent(input.html, input)
  return {
    css: writeFixedCss(input),
    authorCss,
    body,
    scrolls: pageMode,
    ...(scriptsAllowed && {
      scriptUrl: new URL(jqueryUrl, document.baseURI).href,
      iconFontUrl: settings.iconFontUrl || undefined,
    }),
  }
}
