import type { BuildEnvironmentOptions } from 'vite'
import { isPart, partOwner } from './split-exports.ts'

const WORKPLACE = /\/src\/.*\/(desktop-shell|dashboard-page|chat-page)\.tsx$/

/** The files from which all that stands on the way to the first message is imported. */
export const FIRST_LOAD_ROOTS = [/\/src\/main\.tsx$/, WORKPLACE]

const groups = [
  // That way in two files, each with all that it imports. Left alone, the bundler cuts it into forty, which weigh a
  // tenth more and arrive one wave after another.
  { name: 'start', tags: ['$initial' as const], priority: 2 },
  { name: 'workplace', test: WORKPLACE, priority: 1 },
  // What a split module has left over for several lazy pages stays together: otherwise each icon is a request.
  { debugName: 'rest', test: isPart, name: partOwner, minShareCount: 2 },
]

const FIRST_FILE = /\/(index|workplace)-[\w-]{8}\.js$/
const WAY_IN = /\/(workplace|desktop-shell|mobile-shell|mobile-chat-view|sign-in-page)-/

export const chunking: BuildEnvironmentOptions = {
  rolldownOptions: { output: { codeSplitting: { groups } }, checks: { bundlerTimings: false } },
  modulePreload: {
    polyfill: false,
    // The list of all that each dialog imports would grow in the first load with every chunk that features share.
    resolveDependencies: (file, imports, { hostId }) => (FIRST_FILE.test(hostId) && !WAY_IN.test(file) ? [] : imports),
  },
}
