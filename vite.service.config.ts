import { defineConfig } from 'vite'
import { alias } from './vite.config.ts'

/** The stand-in service as one file that Node runs; its packages stay in node_modules. */
export default defineConfig({
  resolve: { alias },
  publicDir: false,
  build: { ssr: 'service/main.ts', outDir: 'dist/service', target: 'node20' },
})
