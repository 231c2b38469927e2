// What must never break:
// 1. The server keeps one map and a save replaces it, so nothing is saved before that map is known.
// 2. Loads and saves go one after the other; none can undo a later one.
// 3. A change that could not be saved goes back to the stored value, and the person is told.
import { api } from '../api'
import type { AgentAutonomy, Preferences } from '../api/account/me'
import { translate } from '../i18n'
import { getUserId, onContextChange, rememberContext, runIfContextUnchanged } from '../session/session'
import { createStore } from '../store'
import { onEvent } from '../transport/events'
import { useStatusToast } from './status-toast'

interface Prefs {
  prefs: Preferences
  /** By employee id. */
  autonomy: Record<string, AgentAutonomy>
  loaded: boolean
  load(): Promise<void>
  setPref(key: string, value: unknown): Promise<void>
  setAutonomy(agentId: string, threshold: number): Promise<void>
}

/** One person's values as the server has them, and their changes that are still on the way. */
interface Ledger {
  stored: Pick<Prefs, 'prefs' | 'autonomy' | 'loaded'>
  unsaved: Set<Change>
  queue: Promise<void>
  /** The newest load failed. */
  outdated: boolean
}

type Change = (values: Ledger['stored']) => Ledger['stored']

const newLedger = (): Ledger => ({
  stored: { prefs: {}, autonomy: {}, loaded: false },
  unsaved: new Set(),
  queue: Promise.resolve(),
  outdated: false,
})

let ledger = newLedger()

const show = () => usePrefs.setState([...ledger.unsaved].reduce((values, change) => change(values), ledger.stored))

/** What one person queued is never sent with the next person's token. */
function enqueue(task: (own: Ledger) => Promise<void>): Promise<void> {
  const own = ledger
  own.queue = own.queue.then(async () => {
    if (own === ledger) await task(own)
    show()
  })
  return own.queue
}

const fetchStored = (own: Ledger) =>
  runIfContextUnchanged(
    () => Promise.all([api.getPreferences(), api.getAllAutonomy()]),
    ([prefs, records]) => {
      const autonomy = Object.fromEntries(records.map((record) => [record.agentId, record]))
      own.stored = { prefs, autonomy, loaded: true }
    },
  )

function save(change: Change, send: (own: Ledger) => Promise<unknown>, warning: string): Promise<void> {
  ledger.unsaved.add(change)
  show()
  return enqueue(async (own) => {
    try {
      await send(own)
      own.stored = change(own.stored)
    } catch (error) {
      console.warn(warning, error)
      if (own === ledger) useStatusToast.getState().show(translate('me.saveFailed'))
    }
    own.unsaved.delete(change)
  })
}

export const usePrefs = createStore<Prefs>(() => ({
  ...ledger.stored,

  load: () =>
    enqueue(async (own) => {
      own.outdated = false
      await fetchStored(own).catch((error) => {
        own.outdated = true
        console.warn('[prefs] load failed', error)
      })
    }),

  setPref(key, value) {
    const change: Change = (values) => ({ ...values, prefs: { ...values.prefs, [key]: value } })
    async function send(own: Ledger) {
      const known = own.stored.loaded || (await fetchStored(own))
      if (!known) throw new Error('The stored preferences are not known')
      await api.putPreferences(change(own.stored).prefs)
    }
    return save(change, send, '[prefs] save failed')
  },

  setAutonomy(agentId, threshold) {
    const blank = { userId: getUserId() ?? '', agentId, pulled: 0, led: 0, dissolved: 0 }
    const isSameContext = rememberContext()
    const change: Change = (values) =>
      isSameContext()
        ? {
            ...values,
            autonomy: { ...values.autonomy, [agentId]: { ...blank, ...values.autonomy[agentId], threshold } },
          }
        : values
    return save(change, () => api.putAutonomy(agentId, threshold), '[prefs] autonomy save failed')
  },
}))

// Preferences follow the person from company to company; employees stay behind.
onContextChange(({ userChanged }) => {
  if (userChanged) ledger = newLedger()
  else ledger.stored = { ...ledger.stored, autonomy: {} }
  show()
})

onEvent('hello', () => ledger.outdated && usePrefs.getState().load())
