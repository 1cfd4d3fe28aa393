import { fileURLToPath } from 'node:url'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export const alias = { '@': at('./src'), '#service': at('./service') }

export default defineConfig({
  plugins: [react()],
  resolve: { alias },
  build: { outDir: 'dist/app', target: 'es2022', assetsInlineLimit: 2048 },
})
