import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import vue from '@vitejs/plugin-vue'
import { defineConfig, type Plugin } from 'vite'
import { VitePWA } from 'vite-plugin-pwa'
import { applicationName, homeModuleName } from './src/shell/appDefinition.ts'

/** Moves the styles behind the first words of the page, so that those show at once. Scripts still wait for the styles. */
const stylesLast: Plugin = {
  name: 'styles-last',
  transformIndexHtml: {
    order: 'post',
    handler(html) {
      const styles = html.match(/ *<link rel="stylesheet"[^>]*>\n?/g) ?? []
      const rest = styles.reduce((text, style) => text.replace(style, ''), html)
      return rest.replace('  </body>', `${styles.join('')}  </body>`)
    },
  },
}

let client = ''

/** A build can go elsewhere than into the usual folder. */
const clientFolder: Plugin = {
  name: 'client-folder',
  configResolved({ build }) {
    client = build.outDir
  },
}

/**
 * The service worker keeps only what fits. Without that, a cache in front of the server, or a second machine, could give it
 * a file of another version, which would stay on the phone.
 */
const checksum = (file: string) =>
  `sha256-${createHash('sha256')
    .update(readFileSync(`${client}/${file}`))
    .digest('base64')}`

/** Only what needs somebody's eye is printed: the service worker is a build of its own, which asks for that itself. */
const logLevel = 'warn'

export default defineConfig({
  logLevel,
  base: `/${homeModuleName}/`,
  define: { 'import.meta.env.APPLICATION_NAME': JSON.stringify(applicationName) },
  resolve: { alias: { '@': new URL('./src', import.meta.url).pathname } },
  build: {
    target: 'es2022',
    // What every page needs comes as one file: see below.
    chunkSizeWarningLimit: 700,
    // The kit's components define themselves only when asked to: those that nobody uses can go.
    rolldownOptions: {
      treeshake: { moduleSideEffects: (id) => !id.includes('@ionic/core/components') },
      output: {
        // On a slow line each file costs a wait of its own: what is needed after the login comes as one.
        codeSplitting: {
          groups: [
            { name: 'start', tags: ['$initial'], priority: 1 },
            { name: 'screens', test: /src.screens/ },
          ],
        },
      },
    },
  },
  worker: { format: 'es' },
  plugins: [
    clientFolder,
    stylesLast,
    vue({ template: { compilerOptions: { isCustomElement: (tag) => tag.startsWith('ion-') } } }),
    VitePWA({
      strategies: 'injectManifest',
      srcDir: 'src',
      filename: 'service-worker.ts',
      injectRegister: false,
      includeManifestIcons: false,
      injectManifest: {
        rollupFormat: 'iife',
        buildPlugins: { vite: [{ name: 'quiet', config: () => ({ logLevel }) }] },
        manifestTransforms: [
          (entries) => ({ manifest: entries.map((entry) => ({ ...entry, integrity: checksum(entry.url) })) }),
        ],
        globPatterns: ['**/*.{html,js,css,wasm,png,svg}'],
        // What the browser itself fetches when the app is installed, and a way to the phone's files that nobody takes.
        globIgnores: ['icons/*', '**/sqlite3-opfs-async-proxy-*'],
      },
      manifest: {
        name: applicationName,
        short_name: homeModuleName,
        description: 'Your courses, on your phone, also without a network.',
        theme_color: '#12355b',
        background_color: '#e8f1f8',
        display: 'standalone',
        icons: [
          { src: 'icons/icon-192.png', sizes: '192x192', type: 'image/png' },
          { src: 'icons/icon-512.png', sizes: '512x512', type: 'image/png' },
          { src: 'icons/maskable-512.png', sizes: '512x512', type: 'image/png', purpose: 'maskable' },
        ],
      },
    }),
  ],
})
