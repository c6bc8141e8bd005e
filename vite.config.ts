import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vite'

const at = (path: string) => fileURLToPath(new URL(path, import.meta.url))

export const alias = {
  '@platform': at('./src/renderer/lib/platform/desktop.ts'),
  '@samples': at('./samples'),
  '@': at('./src/renderer'),
}

/** The interface's page. The Node programs and the window's script have their settings in `scripts/build.js`. */
export default defineConfig({
  root: at('./src/renderer'),
  base: './',
  plugins: [react({ compiler: true }), tailwindcss()],
  resolve: { alias },
  build: {
    outDir: at('./dist/renderer'),
    emptyOutDir: true,
    target: 'es2023',
    // Small fonts and images as `data:` addresses would be refused by the page's content policy.
    assetsInlineLimit: 0,
    // The page is read from this machine's disk. What a start costs, `npm run bench -- start` measures.
    chunkSizeWarningLimit: Infinity,
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: [
            { name: 'start', tags: ['$initial'], priority: 1 },
            // What most pages share comes in one file: each file more costs a page time as it opens.
            { name: 'pages', minShareCount: 5 },
          ],
        },
      },
    },
  },
})
