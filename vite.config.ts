import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vitest/config'
import { catalogues, emojiPictures } from './scripts/vite-plugins.ts'

// The way to the first message in three files, each with all that it imports. Left alone, the bundler cuts it into
// forty, which weigh a tenth more and arrive one wave after another.
const groups = [
  { name: 'start', tags: ['$initial' as const], priority: 3 },
  { name: 'chat', test: /\/(message-list|composer-gates|rich-text-input)\.tsx$|\/use-composer\.ts$/, priority: 2 },
  { name: 'desktop', test: /\/(desktop-shell|dashboard-page|chat-page)\.tsx$/, priority: 1 },
]

export default defineConfig({
  plugins: [react(), tailwindcss(), catalogues(), emojiPictures()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  envPrefix: ['SERVER_ORIGIN', 'EMOTICON_SOUND_BASE', 'DOWNLOAD_PAGE_URL'],
  build: {
    manifest: true,
    modulePreload: { polyfill: false },
    chunkSizeWarningLimit: 2000,
    rolldownOptions: { output: { codeSplitting: { groups } } },
  },
  test: {
    projects: [
      // A `.test.ts` runs in plain Node, which starts far sooner than a DOM; a `.test.tsx` gets the DOM.
      {
        extends: true,
        test: { name: 'logic', include: ['src/**/*.test.ts'], setupFiles: 'src/test-setup.ts', testTimeout: 20_000 },
      },
      {
        extends: true,
        test: {
          name: 'components',
          include: ['src/**/*.test.tsx'],
          environment: 'happy-dom',
          setupFiles: 'src/test-setup.ts',
          testTimeout: 20_000,
        },
      },
      { extends: true, test: { name: 'server', include: ['server/**/*.test.ts'], testTimeout: 20_000 } },
      {
        extends: true,
        test: {
          name: 'journeys',
          include: ['e2e/**/*.test.ts'],
          testTimeout: 90_000,
          hookTimeout: 60_000,
          expect: { poll: { timeout: 10_000 } },
        },
      },
    ],
  },
})
