import { fileURLToPath } from 'node:url'
import react from '@vitejs/plugin-react'
import { build, defineConfig, type Plugin, type Rolldown } from 'vite'
import { usedIcons } from './scripts/usedIcons.ts'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export const alias = { '@': at('./src'), '#service': at('./service') }

/** A service worker needs one file of its own at a lasting address. */
const pictureWorker: Plugin = {
  name: 'picture-worker',
  apply: 'build',
  async generateBundle() {
    const result = await build({
      configFile: false,
      publicDir: false,
      logLevel: 'warn',
      resolve: { alias },
      build: {
        write: false,
        rolldownOptions: { input: at('./src/core/media/pictureWorker.ts'), output: { format: 'iife' } },
      },
    })
    const { output } = [result].flat()[0] as Rolldown.RolldownOutput
    this.emitFile({ type: 'asset', fileName: 'pictureWorker.js', source: output[0].code })
  },
}

const LOADED_AHEAD = [
  './src/features/home/discover/DiscoverPage.tsx',
  './src/features/talk/conversations/MessagesTab.tsx',
  './src/features/people/profileTab/ProfileTab.tsx',
  './src/features/talk/chat/view/ChatPage.tsx',
  './src/features/phone/microChat/chat/view/MicroChatPage.tsx',
]

/**
 * The code of home's tabs and of chats comes before anybody asks for it. With this mark the browser also compiles it
 * then, and not function by function when the first one is opened. What the first screens have brought is left as it is.
 */
const compileAhead: Plugin = {
  name: 'compile-ahead',
  apply: 'build',
  generateBundle: {
    order: 'post',
    handler(_, bundle) {
      const marked = new Set<string>()
      const mark = (fileName: string) => {
        const chunk = bundle[fileName]
        if (chunk?.type !== 'chunk' || chunk.isEntry || chunk.name === 'first' || marked.has(fileName)) return
        marked.add(fileName)
        chunk.code = `//# allFunctionsCalledOnLoad\n${chunk.code}`
        for (const needed of chunk.imports) mark(needed)
      }
      for (const chunk of Object.values(bundle))
        if (chunk.type === 'chunk' && LOADED_AHEAD.some((page) => chunk.facadeModuleId === at(page)))
          mark(chunk.fileName)
    },
  },
}

/** The screens that everybody meets at a start. */
const FIRST_SCREENS = [
  './src/features/account/signIn/SignInPage.tsx',
  './src/features/home/shell/HomeShell.tsx',
  './src/features/home/feed/HomeFeedPage.tsx',
].map(at)

const isShared = (id: string) => /\/src\/(core|platform|ui|shared)\//.test(id)

/** What the first screens are made of, without themselves. */
function findFirstPieces(graph: Pick<Rolldown.PluginContext, 'getModuleInfo'>) {
  const found = new Set<string>()
  const visit = (id: string) => {
    if (found.has(id)) return
    found.add(id)
    for (const next of graph.getModuleInfo(id)?.importedIds ?? []) visit(next)
  }
  for (const screen of FIRST_SCREENS) visit(screen)
  return found
}

/**
 * Shared modules come in a few files: a request costs a phone more than the two kilobytes that most of them weigh, and
 * the app's first file lists all files that there are.
 */
function groupPieces(): Rolldown.CodeSplittingGroup[] {
  let first: Set<string> | undefined
  return [
    { name: 'start', tags: ['$initial'], priority: 3 },
    {
      name(id, context) {
        first ??= findFirstPieces(context)
        return first.has(id) && isShared(id) ? 'first' : undefined
      },
      priority: 2,
    },
    { name: 'shared', test: isShared, minShareCount: 6, priority: 1 },
  ]
}

/**
 * Every start needs the shared pieces: the page itself asks for them, so that they come beside the app's first file. Not
 * with a "preload": what fails under one, Safari doesn't ask for again, and the app would stay empty over every reload.
 */
const firstPiecesAhead: Plugin = {
  name: 'first-pieces-ahead',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler: (_, { bundle = {} }) =>
      Object.values(bundle).flatMap((file) => {
        if (file.type !== 'chunk' || file.name !== 'first') return []
        const styles = [...(file.viteMetadata?.importedCss ?? [])]
        return [
          {
            tag: 'script',
            injectTo: 'head' as const,
            attrs: { type: 'module', crossorigin: true, src: `/${file.fileName}` },
          },
          ...styles.map((name) => ({
            tag: 'link',
            injectTo: 'head' as const,
            attrs: { rel: 'stylesheet', crossorigin: true, href: `/${name}` },
          })),
        ]
      }),
  },
}

export default defineConfig({
  plugins: [react(), usedIcons(), pictureWorker, compileAhead, firstPiecesAhead],
  resolve: { alias },
  build: {
    outDir: 'dist/app',
    target: 'es2022',
    assetsInlineLimit: 2048,
    // which part of the build takes how long is no news to whoever starts the app
    rolldownOptions: { checks: { bundlerTimings: false }, output: { codeSplitting: { groups: groupPieces() } } },
  },
})
