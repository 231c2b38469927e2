import { fileURLToPath } from 'node:url'
import tailwindcss from '@tailwindcss/vite'
import react from '@vitejs/plugin-react'
import { defineConfig } from 'vitest/config'
import { emojiPictures } from './scripts/build/emoji-pictures.ts'
import { chunking, FIRST_LOAD_ROOTS, sharedKit } from './scripts/build/first-load.ts'
import { pdfResources } from './scripts/build/pdf-resources.ts'
import { rfbPackage } from './scripts/build/rfb-package.ts'
import { slotNames } from './scripts/build/slot-names.ts'
import { texts } from './scripts/build/texts.ts'
import { workersWithoutDocument } from './scripts/build/workers.ts'

export default defineConfig({
  plugins: [
    react(),
    tailwindcss(),
    texts(FIRST_LOAD_ROOTS),
    sharedKit(),
    slotNames(),
    emojiPictures(),
    pdfResources(),
    rfbPackage(),
    workersWithoutDocument(),
  ],
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  envPrefix: ['SERVER_ORIGIN', 'EMOTICON_SOUND_BASE', 'DOWNLOAD_PAGE_URL', 'COMPONENT_UPDATE_ORIGIN'],
  build: {
    manifest: true,
    chunkSizeWarningLimit: 2000,
    ...chunking,
  },
  test: {
    // A journey keeps more than two cores busy. With more workers it ends no sooner, and misses the product's own deadlines.
    maxWorkers: '40%',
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
      // The server's modules hold no state, so a worker loads them once for all its files. Some tests start a second
      // server, as a process of its own.
      {
        extends: true,
        test: {
          name: 'server',
          include: ['{server,scripts}/**/*.test.ts'],
          isolate: false,
          testTimeout: 60_000,
        },
      },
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
