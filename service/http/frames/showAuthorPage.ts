import type { FrameNews, FrameOrder, FramePage } from '@/shared/frames'

/**
 * Shows HTML of other people inside a frame, and reports its height to the app. It runs before any script of the
 * author. The function is sent as text, so it can't use anything from outside.
 */
export function showAuthorPage() {
  const own = document.currentScript?.outerHTML ?? ''
  const find = (id: string) => document.getElementById(id)
  // saved now, because the page's scripts could replace `parent`
  const app = parent
  const tell = (news: FrameNews) => app.postMessage(news, '*')
  const written = Reflect.get(self, '__ciPage') as { scrolls: boolean; key?: string } | undefined
  // so that no script of the page can read the key
  if (written) Reflect.deleteProperty(self, '__ciPage')
  let key = written?.key

  /**
   * Measures the wrapper: a document is at least as high as its frame, so it would never shrink when a block is closed.
   */
  const measure = () => {
    const root = find('__ci_root')
    return root ? Math.ceil(Math.max(root.getBoundingClientRect().height, root.offsetHeight, root.scrollHeight)) : 0
  }
  const isComplete = () =>
    document.readyState === 'complete' &&
    document.fonts.status === 'loaded' &&
    [...document.images].every(({ complete }) => complete)

  let told = 0
  let pause: ReturnType<typeof setTimeout> | undefined
  /** Reports the height, at most every 120 ms, so that an animated page doesn't slow down the app. */
  const report = (isForced?: boolean) => {
    if (pause) return
    const height = measure()
    if (!isForced && Math.abs(height - told) < 2) return
    told = height
    tell({ height, complete: isComplete() })
    pause = setTimeout(() => {
      pause = undefined
      report()
    }, 120)
  }
  /**
   * Reports again when pictures have loaded, even if the height is the same: the app waits for that before it makes a
   * picture of the page.
   */
  const settle = () => setTimeout(() => report(true), 130)
  const watch = () => {
    const root = find('__ci_root')
    if (root) new ResizeObserver(() => report()).observe(root)
    for (const event of ['load', 'error']) document.addEventListener(event, settle, true)
    void document.fonts.ready.then(settle)
    if (document.readyState !== 'complete') addEventListener('load', settle)
    settle()
  }

  /** Updates only what has changed: pictures don't load again, open blocks stay open, nothing flickers. */
  const follow = (old: ParentNode, fresh: ParentNode) => {
    const [was, will] = [[...old.childNodes], [...fresh.childNodes]]
    for (const extra of was.slice(will.length)) extra.remove()
    for (const [index, node] of will.entries()) {
      const before = was[index]
      if (before instanceof HTMLDetailsElement && node instanceof HTMLDetailsElement) node.open = before.open
      if (!before) old.append(node)
      else if (before.isEqualNode(node)) continue
      else if (before instanceof Element && before.cloneNode().isEqualNode(node.cloneNode()))
        follow(before, node as Element)
      else before.replaceWith(node)
    }
  }

  /**
   * Limits nested `use` elements in SVG: seventy of them can draw millions of shapes, and the frame shares its thread
   * with the app. This counts the parsed elements, so no spelling can hide one. Beyond the limit all copies are
   * removed.
   */
  const limitCopies = (content: DocumentFragment) => {
    for (const one of content.querySelectorAll('svg *')) {
      const isOdd = one.localName === 'use' && !/^#[^%\s]+$/.test(addressOf(one))
      // an animation could change the target of a copy later
      if (isOdd || /href/i.test(one.getAttributeNS(null, 'attributeName') ?? '')) one.remove()
    }
    const places = new Map<string, Element>()
    for (const one of content.querySelectorAll('svg[id], svg [id]'))
      if (one instanceof SVGElement && one.localName !== 'script' && !places.has(one.id)) places.set(one.id, one)
    const sizes = new Map<Element, number>()
    const sizeOf = (copy: Element, depth: number): number => {
      const target = places.get(addressOf(copy).slice(1))
      if (!target) return 0
      const known = sizes.get(target)
      if (known !== undefined) return known
      // stays for circular references, which have no finite size
      sizes.set(target, Number.POSITIVE_INFINITY)
      if (depth > 50) return Number.POSITIVE_INFINITY
      let size = 0
      for (const one of [target, ...target.querySelectorAll('*')])
        size += one.localName === 'use' ? 1 + sizeOf(one, depth + 1) : 1
      sizes.set(target, size)
      return size
    }
    const copies = [...content.querySelectorAll('use')]
    const size = copies.reduce((sum, copy) => sum + sizeOf(copy, 0), 0)
    if (size > 10_000) for (const copy of copies) copy.remove()
  }
  const addressOf = (copy: Element) => copy.getAttribute('href') ?? copy.getAttribute('xlink:href') ?? ''

  /** A few of these effects are fine. Many of them, above all nested ones, block the app's thread for minutes. */
  const COSTLY = ['filter', 'backdrop-filter', 'box-shadow', 'text-shadow', 'column-width', 'column-count']
  const [MOST_FILTERS, MOST_FILTERS_DEEP, MOST_SHADOWS, MOST_IN_COLUMNS] = [60, 12, 1000, 3000]
  const isCostly = (root: Element) => {
    // the elements of SVG filters
    let filters = 2 * root.querySelectorAll('filter *').length
    let shadows = 0
    // removes arguments in brackets, which may contain commas
    const countLayers = (list: string) => (list === 'none' ? 0 : list.replace(/\([^()]*\)/g, '').split(',').length)
    const countFilters = (list: string) => list.match(/(?:^|\s)[a-z-]+\(/g)?.length ?? 0
    const visit = (element: Element, above: number): boolean => {
      let deep = above
      for (const part of ['', '::before', '::after']) {
        const style = getComputedStyle(element, part)
        if (part && /^(none|normal)$/.test(style.content)) continue
        const own = countFilters(style.filter) + countFilters(style.backdropFilter)
        deep += own
        filters += own
        shadows += countLayers(style.boxShadow) + countLayers(style.textShadow)
        const hasColumns = style.columnWidth !== 'auto' || style.columnCount !== 'auto'
        if (hasColumns && (element.textContent ?? '').length > MOST_IN_COLUMNS) return true
      }
      if (filters > MOST_FILTERS || deep > MOST_FILTERS_DEEP || shadows > MOST_SHADOWS) return true
      return [...element.children].some((child) => visit(child, deep))
    }
    return visit(root, 0)
  }
  /**
   * Removes all of these effects from a page that is too expensive. The style sheet `CALM` switches them off, and only
   * inline styles could override it.
   */
  const calm = (root: Element, written: string) => {
    const page = document.documentElement
    // escaped text may hide the name of an effect
    if (!page.dataset.calm && !(/filter|shadow|column|\\|&#/i.test(written) && isCostly(root))) return
    page.dataset.calm = '1'
    for (const one of root.querySelectorAll<HTMLElement | SVGElement>('[style]'))
      for (const name of COSTLY) one.style.removeProperty(name)
  }

  const parse = (html: string) => {
    const template = document.createElement('template')
    template.innerHTML = html
    limitCopies(template.content)
    return template
  }

  const showStill = ({ css, authorCss, body, scrolls, iconFontUrl }: FramePage) => {
    const root = find('__ci_root')
    if (!root) return
    const fresh = parse(body)
    // Elements that a content policy can't stop: they open other pages, or connect to other hosts before anything is
    // loaded.
    for (const one of fresh.content.querySelectorAll('script, meta, link, base, iframe, object, embed')) one.remove()
    // an image or form with the name "fonts" would replace `document.fonts`
    for (const one of fresh.content.querySelectorAll('img[name], form[name]'))
      Element.prototype.removeAttribute.call(one, 'name')
    const isFirst = !root.firstChild
    for (const [id, text] of Object.entries({ __ci_fixed: css, __ci_author: authorCss })) {
      const style = find(id)
      if (style && style.textContent !== text) style.textContent = text
    }
    if (iconFontUrl && isFirst)
      document.head.append(Object.assign(document.createElement('link'), { rel: 'stylesheet', href: iconFontUrl }))
    follow(root, fresh.content)
    calm(root, authorCss + body)
    // not earlier, or the height of the empty page would be reported
    if (isFirst && !scrolls) watch()
  }

  /**
   * The app's back key also goes back inside frames. Scripts can always change the part of the address behind "#",
   * which adds a history entry. So each of these is undone at once, and the page gets the new address without an entry.
   */
  const keepNoSteps = () => {
    const steps = History.prototype
    const { replaceState, go } = steps
    const readMark = Object.getOwnPropertyDescriptor(steps, 'state')?.get as () => { place: number; state: unknown }
    const mark = (place: number, state: unknown, address?: string | URL | null) =>
      replaceState.call(history, { place, state }, '', address)
    const nothing = () => {}
    const replace = (state: unknown, _: string, address?: string | URL | null) =>
      mark(readMark.call(history)?.place ?? 0, state, address)
    Object.assign(steps, { pushState: replace, replaceState: replace, back: nothing, forward: nothing, go: nothing })
    Object.defineProperty(steps, 'state', { get: () => readMark.call(history)?.state ?? null })
    mark(0, null)

    const MOST_STEPS = 10
    const stopTimers = () => {
      for (let timer = Number(setTimeout(nothing)); timer > 0; timer--) clearTimeout(timer)
    }
    let last = 0
    let wanted = location.href
    let patience: ReturnType<typeof setTimeout> | undefined
    const takeBack = () => {
      clearTimeout(patience)
      patience = undefined
      const { place } = readMark.call(history)
      if (place === 0) return mark(0, null, wanted)
      go.call(history, -place)
      // the browser ignores this if the page adds another entry meanwhile
      patience = setTimeout(takeBack, 500)
    }
    addEventListener('popstate', (event) => {
      const isNew = !readMark.call(history)
      if (isNew) {
        wanted = location.href
        mark(++last, null)
        // the page adds entries faster than they can be undone: stop its timers
        if (last === MOST_STEPS) stopTimers()
        if (!patience || last === MOST_STEPS) takeBack()
      } else {
        event.stopImmediatePropagation()
        last = readMark.call(history).place
        takeBack()
      }
    })
    // the page's scripts only get events for their own changes
    addEventListener('hashchange', (event) => {
      if (event.newURL !== wanted) event.stopImmediatePropagation()
    })
  }

  /** Uses `document.write`, because only then scripts run in order and get the load events that they wait for. */
  const showRunning = ({ css, authorCss, body, scrolls, scriptUrl, iconFontUrl }: FramePage, key?: string) => {
    const kept = Object.create({
      getItem: (key: string) => (Object.hasOwn(kept, key) ? kept[key] : null),
      setItem: (key: string, text: string) => {
        kept[key] = `${text}`
      },
      removeItem: (key: string) => delete kept[key],
      clear: () => {
        for (const key of Object.keys(kept)) delete kept[key]
      },
      key: (place: number) => Object.keys(kept)[place] ?? null,
      get length() {
        return Object.keys(kept).length
      },
    })
    // The real storage throws errors in a frame without an origin.
    for (const name of ['localStorage', 'sessionStorage']) Object.defineProperty(self, name, { value: kept })

    // Scripts may only set the focus after a tap, so that they don't close the keyboard of the message input.
    const nothing = () => {}
    const focus = HTMLElement.prototype.focus
    HTMLElement.prototype.focus = function (options) {
      if (navigator.userActivation.isActive) focus.call(this, options)
    }
    self.focus = nothing

    Object.assign(self, { __ciPage: { scrolls, key } })
    // "</style/>" would also end the style element
    const writeCss = (text: string) => text.replace(/<\/(?=style)/gi, '<\\/')
    const head = [
      document.querySelector('meta')?.outerHTML,
      document.querySelector('base')?.outerHTML,
      // before everything of the author, because it hides the key
      own,
      `<style>${writeCss(css)}</style>`,
      iconFontUrl && `<link rel="stylesheet" href="${iconFontUrl}">`,
      scriptUrl && `<script src="${scriptUrl}"></script>`,
      `<style id="__ci_author">${writeCss(authorCss)}</style>`,
    ]
    // parsed first, so that an extra closing tag can't close the wrapper
    const text = `<!DOCTYPE html><html><head>${head.filter(Boolean).join('')}</head><body><div id="__ci_root">${parse(body).innerHTML}</div></body></html>`
    document.open()
    document.write(text)
    document.close()
  }

  /** Repeats the tap with which the user has shown the page again, two frames later, when the frame knows its size. */
  const repeatTap = ({ x, y }: { x: number; y: number }) =>
    requestAnimationFrame(() =>
      requestAnimationFrame(() => {
        const met = document.elementFromPoint(x, y)
        const target = met?.closest('summary,label,button,a,[onclick],[role="button"]') ?? met
        if (target instanceof HTMLElement) target.click()
      }),
    )

  /** Sends the page's markup, for an SVG picture of it. Browsers draw such pictures without scripts and network. */
  const tellPicture = () => {
    const page = document.documentElement.cloneNode(true) as HTMLElement
    for (const one of page.querySelectorAll('script, base, meta')) one.remove()
    tell({ picture: new XMLSerializer().serializeToString(page) })
  }

  addEventListener(
    'click',
    (event) => {
      if (event.isTrusted) tell({ tapped: true, key })
      // following a link, even to "#x", would add an entry to the app's history
      if (event.target instanceof Element && event.target.closest('a, area')) event.preventDefault()
    },
    true,
  )
  // A long press opens the app's menu, which is outside of the frame.
  addEventListener('contextmenu', (event) => {
    event.preventDefault()
    if (event.isTrusted) tell({ pressed: { x: event.clientX, y: event.clientY }, key })
  })
  const listen = (isWritten: boolean) =>
    addEventListener('message', ({ source, data }: MessageEvent<FrameOrder>) => {
      if (source !== parent || !data) return
      if (data.page && !isWritten) {
        key = data.key
        if (document.documentElement.dataset.runs) showRunning(data.page, key)
        else showStill(data.page)
      }
      if (data.tap) repeatTap(data.tap)
      if (data.picture) tellPicture()
      if (data.page) tell({ shown: true })
    })

  if (written) keepNoSteps()
  listen(written !== undefined)
  if (!written) tell({ ready: true })
  else if (!written.scrolls) document.addEventListener('DOMContentLoaded', watch)
  if (written) addEventListener('load', () => tell({ shown: true }))
}
