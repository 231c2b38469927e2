import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vitest/config'
import { catalogues, emojiPictures } from './scripts/vite-plugins.ts'

export default defineConfig({
  plugins: [react(), tailwindcss(), catalogues(), emojiPictures()],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  envPrefix: ['SERVER_ORIGIN', 'EMOTICON_SOUND_BASE', 'DOWNLOAD_PAGE_URL'],
  build: { manifest: true, chunkSizeWarningLimit: 2000 },
  test: {
    projects: [
      {
        extends: true,
        test: {
          name: 'client',
          include: ['src/**/*.test.{ts,tsx}'],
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
