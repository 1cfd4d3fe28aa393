import type { FrameNews, FrameOrder, FramePage } from '@/shared/frames'

/**
 * Shows a stranger's HTML in its frame and tells the app how high it is. Runs there before anything of the author's,
 * and is sent as text: nothing outside this function exists for it.
 */
export function tendPage() {
  const own = document.currentScript?.outerHTML ?? ''
  const find = (id: string) => document.getElementById(id)
  // a page's script may put something else in the place of "parent"
  const app = parent
  const tell = (news: FrameNews) => app.postMessage(news, '*')
  const written = Reflect.get(self, '__ciPage') as { scrolls: boolean; key?: string } | undefined
  // before any script of the page can read the key
  if (written) Reflect.deleteProperty(self, '__ciPage')
  let key = written?.key

  /** Of the wrapper: a document is never lower than its frame, and so could not shrink when a block is closed. */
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
  /** At once the first time, and then no more than a page's animation can make the app suffer from. */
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
  /** The app waits for the pictures before it makes one of the page, also when these change no height. */
  const settle = () => setTimeout(() => report(true), 130)
  const watch = () => {
    const root = find('__ci_root')
    if (root) new ResizeObserver(() => report()).observe(root)
    for (const event of ['load', 'error']) document.addEventListener(event, settle, true)
    void document.fonts.ready.then(settle)
    if (document.readyState !== 'complete') addEventListener('load', settle)
    settle()
  }

  /** Touches only what differs: pictures don't load again, open blocks stay open, nothing flickers. */
  const follow = (old: ParentNode, fresh: ParentNode) => {
    const [was, will] = [[...old.childNodes], [...fresh.childNodes]]
    for (const extra of was.slice(will.length)) extra.remove()
    for (const [place, node] of will.entries()) {
      const before = was[place]
      if (before instanceof HTMLDetailsElement && node instanceof HTMLDetailsElement) node.open = before.open
      if (!before) old.append(node)
      else if (before.isEqualNode(node)) continue
      else if (before instanceof Element && before.cloneNode().isEqualNode(node.cloneNode()))
        follow(before, node as Element)
      else before.replaceWith(node)
    }
  }

  /**
   * Copies of copies: seventy tags can ask for millions of shapes, and the app draws with the same thread. Counted where
   * the browser has read the page, so that no spelling hides one. Beyond the limit the drawing goes without its copies.
   */
  const limitCopies = (content: DocumentFragment) => {
    for (const one of content.querySelectorAll('svg *')) {
      const isOdd = one.localName === 'use' && !/^#[^%\s]+$/.test(addressOf(one))
      // an animation could lead a copy elsewhere later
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
      // holds for a ring, which has no size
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

  /** Few of them are an ornament. Many, and most of all one upon the other, keep the app's thread busy for minutes. */
  const COSTLY = ['filter', 'backdrop-filter', 'box-shadow', 'text-shadow', 'column-width', 'column-count']
  const [MOST_FILTERS, MOST_FILTERS_DEEP, MOST_SHADOWS, MOST_IN_COLUMNS] = [60, 12, 1000, 3000]
  const isCostly = (root: Element) => {
    // the steps of an SVG's own filters
    let filters = 2 * root.querySelectorAll('filter *').length
    let shadows = 0
    // an argument may hold commas, and colors of its own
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
  /** A page that is too costly goes without all of it: a layer of the frame's own forbids it, which only lines overrule. */
  const calm = (root: Element, written: string) => {
    const page = document.documentElement
    // an escaped name may be any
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
    // What no policy stops: leaving for another page, and greeting another host before anything is loaded from it.
    for (const one of fresh.content.querySelectorAll('script, meta, link, base, iframe, object, embed')) one.remove()
    // a picture or form called "fonts" would stand in the place of the document's own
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
    // not earlier: the empty page would tell a height of its own
    if (isFirst && !scrolls) watch()
  }

  /**
   * The app's "back" leads through the steps of all frames. A script can't be kept from changing the address behind "#",
   * which adds one: each is taken back at once, and the page then has the new address without a step.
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
      // the browser drops it when the page adds another step meanwhile
      patience = setTimeout(takeBack, 500)
    }
    addEventListener('popstate', (event) => {
      const isNew = !readMark.call(history)
      if (isNew) {
        wanted = location.href
        mark(++last, null)
        // it adds them faster than they can be taken back
        if (last === MOST_STEPS) stopTimers()
        if (!patience || last === MOST_STEPS) takeBack()
      } else {
        event.stopImmediatePropagation()
        last = readMark.call(history).place
        takeBack()
      }
    })
    // the page's scripts hear only of what they did themselves
    addEventListener('hashchange', (event) => {
      if (event.newURL !== wanted) event.stopImmediatePropagation()
    })
  }

  /** Written, not inserted: only so do scripts run in their order and get the load events that they wait for. */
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
    // The real ones throw in a frame without an origin.
    for (const name of ['localStorage', 'sessionStorage']) Object.defineProperty(self, name, { value: kept })

    // The keyboard belongs to the message input.
    const nothing = () => {}
    const focus = HTMLElement.prototype.focus
    HTMLElement.prototype.focus = function (options) {
      if (navigator.userActivation.isActive) focus.call(this, options)
    }
    self.focus = nothing

    Object.assign(self, { __ciPage: { scrolls, key } })
    // "</style/>" ends one, too: what follows would be read as the page's
    const writeCss = (text: string) => text.replace(/<\/(?=style)/gi, '<\\/')
    const head = [
      document.querySelector('meta')?.outerHTML,
      document.querySelector('base')?.outerHTML,
      // before all that is the author's: it takes the key away
      own,
      `<style>${writeCss(css)}</style>`,
      iconFontUrl && `<link rel="stylesheet" href="${iconFontUrl}">`,
      scriptUrl && `<script src="${scriptUrl}"></script>`,
      `<style id="__ci_author">${writeCss(authorCss)}</style>`,
    ]
    // Through a template, so that a closing tag too many can't end the wrapper.
    const text = `<!DOCTYPE html><html><head>${head.filter(Boolean).join('')}</head><body><div id="__ci_root">${parse(body).innerHTML}</div></body></html>`
    document.open()
    document.write(text)
    document.close()
  }

  /** The tap that brought the page back, once the frame has its size: one in a process of its own learns it late. */
  const repeatTap = ({ x, y }: { x: number; y: number }) =>
    requestAnimationFrame(() =>
      requestAnimationFrame(() => {
        const met = document.elementFromPoint(x, y)
        const target = met?.closest('summary,label,button,a,[onclick],[role="button"]') ?? met
        if (target instanceof HTMLElement) target.click()
      }),
    )

  /** For an SVG picture of the page: there a browser draws it without scripts and network. */
  const tellPicture = () => {
    const page = document.documentElement.cloneNode(true) as HTMLElement
    for (const one of page.querySelectorAll('script, base, meta')) one.remove()
    tell({ picture: new XMLSerializer().serializeToString(page) })
  }

  addEventListener(
    'click',
    (event) => {
      if (event.isTrusted) tell({ tapped: true, key })
      // a followed link, even to "#x", becomes a step in the app's own history
      if (event.target instanceof Element && event.target.closest('a, area')) event.preventDefault()
    },
    true,
  )
  // The app's own menu opens at a long press: it lies around the frame.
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
