import { api } from '../api'
import type { ApiParticipant, PresenceStatus } from '../api/company/participants'
import {
  effectiveStatus,
  isStaleStatus,
  normalizeParticipant,
  type Participant,
  type ParticipantsById,
} from '../chat/participant'
import { keepIfSame } from '../collections'
import { isPageVisible } from '../device/attention'
import { once } from '../once'
import { getActiveCompanyId, getUserId, onContextChange, useSession } from '../session/session'
import { createStore } from '../store'
import { onEvent } from '../transport/events'
import { createLoader } from './loading'

const PRESENCE_SWEEP_MS = 5000
const PARTICIPANTS_REFRESH_MS = 60_000

export interface Participants {
  byId: ParticipantsById
  loaded: boolean
  /** Empties the store first; `refresh` doesn't. */
  load(): Promise<void>
  refresh(): Promise<void>
  applyStatus(id: string, status: PresenceStatus, updatedAt?: string): void
  applyName(id: string, name: string, initial: string): void
  applyAvatar(id: string, avatarUrl: string | null): void
  expireStaleStatuses(): void
}

/** Without a prototype: ids come out of message texts, and "@constructor" is nobody. */
const directory = (...maps: ParticipantsById[]): ParticipantsById => Object.assign(Object.create(null), ...maps)

const NOBODY = { byId: directory(), loaded: false }

const loader = createLoader<ParticipantsById>()
const now = () => new Date().toISOString()

function withParticipant(byId: ParticipantsById, participant: Participant): ParticipantsById {
  const held = byId[participant.id]
  return keepIfSame(held, participant) === held ? byId : directory(byId, { [participant.id]: participant })
}

function announce(change: (byId: ParticipantsById) => ParticipantsById): void {
  loader.note(change)
  useParticipants.setState((state) => ({ byId: change(state.byId) }))
}

function amend(id: string, fields: Partial<Participant>): void {
  announce((byId) => (byId[id] ? withParticipant(byId, { ...byId[id], ...fields }) : byId))
}

/** An unchanged person keeps their record, or every refresh would redraw every message. */
function received(source: ApiParticipant, held?: Participant): Participant {
  const status = effectiveStatus(source.status, source.statusUpdatedAt)
  const statusUpdatedAt = source.statusUpdatedAt ?? (held?.status === status ? held.statusUpdatedAt : now())
  return keepIfSame(held, { ...normalizeParticipant(source), status, statusUpdatedAt })
}

export const useParticipants = createStore<Participants>((set, get) => ({
  ...NOBODY,

  load() {
    set(NOBODY)
    return get().refresh()
  },

  refresh: () =>
    loader.run({
      request: api.getParticipants,
      onAnswer(answer, catchUp) {
        const held = get().byId
        const fresh = directory(Object.fromEntries(answer.map((each) => [each.id, received(each, held[each.id])])))
        set({ byId: keepIfSame(held, catchUp(fresh)), loaded: true })
      },
      onFailure: (error) => console.warn('[participants] fetch failed', error),
    }),

  applyStatus(id, status, updatedAt) {
    const statusUpdatedAt = updatedAt ?? now()
    amend(id, { status: effectiveStatus(status, statusUpdatedAt), statusUpdatedAt })
  },

  applyName: (id, name, initial) => amend(id, { name, initial }),

  applyAvatar: (id, avatarUrl) => amend(id, { avatarUrl }),

  expireStaleStatuses() {
    for (const participant of Object.values(get().byId)) {
      if (!isStaleStatus(participant.status, participant.statusUpdatedAt)) continue
      set({ byId: withParticipant(get().byId, { ...participant, status: 'avail', statusUpdatedAt: now() }) })
    }
  },
}))

onContextChange(() => useParticipants.setState(NOBODY))

function repeatWhileVisible(work: () => unknown, intervalMs: number): void {
  setInterval(() => isPageVisible() && getActiveCompanyId() && work(), intervalMs)
}

const followParticipants = once(() => {
  const { refresh, applyStatus, applyName, applyAvatar, expireStaleStatuses } = useParticipants.getState()
  onEvent(['hello', 'participants.roster_changed'], refresh)
  onEvent('participants.status', (event) => applyStatus(event.participantId, event.status, event.statusUpdatedAt))
  onEvent('participants.avatar', ({ participantId, avatarUrl }) => applyAvatar(participantId, avatarUrl))
  onEvent('participants.renamed', ({ participantId, name, initial }) => {
    applyName(participantId, name, initial)
    if (participantId === getUserId()) useSession.getState().setUserName(name)
  })
  // The event carries only what it takes to draw someone: it adds to a full record, and the rest is fetched.
  onEvent('participants.added', ({ participant }) => {
    const statusUpdatedAt = participant.statusUpdatedAt ?? now()
    announce((byId) => withParticipant(byId, received({ ...byId[participant.id], ...participant, statusUpdatedAt })))
    void refresh()
  })
  repeatWhileVisible(refresh, PARTICIPANTS_REFRESH_MS)
  // No message is drawn without its author, so a first load that failed can't wait a minute.
  repeatWhileVisible(() => useParticipants.getState().loaded || loader.isRunning() || refresh(), PRESENCE_SWEEP_MS)
  repeatWhileVisible(expireStaleStatuses, PRESENCE_SWEEP_MS)
})

export function startParticipantsSync(): void {
  followParticipants()
  void useParticipants.getState().load()
}
