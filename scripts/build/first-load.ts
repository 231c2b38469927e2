import type { BuildEnvironmentOptions, Plugin, Rolldown } from 'vite'

const ENTRY = /\/(index\.html|src\/main\.tsx)$/
const CONSOLE = /\/src\/platform\//
const WORKPLACE = /\/src\/.*\/(desktop-shell|dashboard-page|chat-page)\.tsx$/

/** The files from which all that stands on the way to the first message is imported. */
export const FIRST_LOAD_ROOTS = [ENTRY, WORKPLACE]

/** They name every operation, but bring only those that are called. */
const OPERATIONS = /\/core\/api\/(extended-)?operations\.ts$/

/** The modules that these files come to import. */
function neededBy(build: Rolldown.PluginContext, roots: RegExp): Set<string> {
  const found = new Set([...build.getModuleIds()].filter((id) => roots.test(id)))
  for (const id of found) {
    if (OPERATIONS.test(id)) continue
    for (const imported of build.getModuleInfo(id)?.importedIds ?? []) found.add(imported)
  }
  return found
}

const needs = { console: new Set<string>(), workplace: new Set<string>() }
const isShared = (id: string) => needs.console.has(id) && needs.workplace.has(id)

/**
 * Finds the widgets that the workplace shares with the operators' console, which must not fetch the chat for them.
 * They go into the file that both load anyway: in a third one they would add to the weight of the first load.
 */
export const sharedKit = (): Plugin => ({
  name: 'shared-kit',
  buildEnd() {
    needs.console = neededBy(this, CONSOLE)
    needs.workplace = neededBy(this, WORKPLACE)
  },
})

const groups = [
  // That way in two files, each with all that it imports. Left alone, the bundler cuts it into forty, which weigh a
  // tenth more and arrive one wave after another.
  { name: 'start', test: (id: string) => ENTRY.test(id) || isShared(id), priority: 2 },
  { name: 'workplace', test: WORKPLACE, priority: 1 },
]

const FIRST_FILE = /\/(index|workplace)-[\w-]{8}\.js$/
const WAY_IN = /\/(workplace|desktop-shell|mobile-shell|mobile-chat-view|sign-in-page)-/

export const chunking: BuildEnvironmentOptions = {
  rolldownOptions: {
    output: { codeSplitting: { groups } },
    // The tables of operations name them all; only those that are called come along.
    treeshake: { moduleSideEffects: [{ test: /\/src\/core\/api\//, sideEffects: false }] },
    checks: { bundlerTimings: false },
  },
  modulePreload: {
    polyfill: false,
    // The list of all that each dialog imports would grow in the first load with every chunk that features share.
    resolveDependencies: (file, imports, { hostId }) => (FIRST_FILE.test(hostId) && !WAY_IN.test(file) ? [] : imports),
  },
}
