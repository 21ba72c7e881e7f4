/*
 * Finds the tests, and prints console output only for those that fail.
 */
import { defineConfig } from 'vitest/config'

export default defineConfig({
  resolve: { alias: { '@': new URL('./src', import.meta.url).pathname } },
  test: { include: ['tests/**/*.test.ts'], silent: 'passed-only', testTimeout: 60_000, hookTimeout: 60_000 },
})
