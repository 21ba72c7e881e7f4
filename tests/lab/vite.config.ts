/*
 * Builds lab.ts into a folder inside the copied client, with its exports kept and no hash in its
 * name, for import by address.
 */
import { defineConfig } from 'vite'

const here = (path: string) => new URL(path, import.meta.url).pathname

export default defineConfig({
  base: '/TARVO/lab/',
  publicDir: false,
  resolve: { alias: { '@': here('../../src') } },
  worker: { format: 'es' },
  build: {
    outDir: here('../../dist-lab/lab'),
    rolldownOptions: {
      input: here('lab.ts'),
      preserveEntrySignatures: 'strict',
      output: { entryFileNames: '[name].js' },
    },
  },
})
