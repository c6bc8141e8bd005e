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

/**
 * The build of the interface. The Node programs and the script of the window have their settings in `scripts/build.js`.
 */
export default defineConfig({
  root: at('./src/renderer'),
  base: './',
  plugins: [react({ compiler: true }), tailwindcss()],
  resolve: { alias },
  build: {
    outDir: at('./dist/renderer'),
    emptyOutDir: true,
    target: 'es2023',
    // The content security policy would refuse small fonts and images as `data:` addresses.
    assetsInlineLimit: 0,
    // The files are read from this machine's disk. `npm run bench -- start` measures how long a start takes.
    chunkSizeWarningLimit: Infinity,
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: [
            { name: 'start', tags: ['$initial'], priority: 1 },
            // Code that most pages share goes into one file, since every further file delays the opening of a page.
            { name: 'pages', minShareCount: 5 },
          ],
        },
      },
    },
  },
})
