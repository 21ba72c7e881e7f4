import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vite'
import { VitePWA } from 'vite-plugin-pwa'

export default defineConfig({
  base: '/TARVO/',
  resolve: { alias: { '@': new URL('./src', import.meta.url).pathname } },
  build: {
    target: 'es2022',
    // The kit's components define themselves only when asked to: those that nobody uses can go.
    rolldownOptions: { treeshake: { moduleSideEffects: (id) => !id.includes('@ionic/core/components') } },
  },
  worker: { format: 'es' },
  plugins: [
    vue({ template: { compilerOptions: { isCustomElement: (tag) => tag.startsWith('ion-') } } }),
    VitePWA({
      strategies: 'injectManifest',
      srcDir: 'src',
      filename: 'service-worker.ts',
      injectRegister: false,
      injectManifest: { globPatterns: ['**/*.{html,js,css,wasm,png,svg}'], maximumFileSizeToCacheInBytes: 5_000_000 },
      manifest: {
        name: 'TARVO Mobile',
        short_name: 'TARVO',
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
