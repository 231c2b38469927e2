import { useMemo } from 'react'
import type { ApiWhisperThread } from '@/core/api/chat/whispers'
import { knownMembers, type Participant, type ParticipantsById } from '@/core/chat/participant'
import { getLocale } from '@/core/i18n'
import { useParticipants } from '@/core/stores/participants'
import { useWhispers } from '@/core/stores/whispers'

export interface ShownThread extends ApiWhisperThread {
  /** The members who are known: always two or more. */
  people: Participant[]
  isGroup: boolean
}

function shownThreads(list: ApiWhisperThread[], byId: ParticipantsById): ShownThread[] {
  return list.flatMap((thread) => {
    const people = knownMembers(thread.members, byId)
    return people.length < 2 ? [] : { ...thread, people, isGroup: thread.kind === 'group' || people.length > 2 }
  })
}

export function useShownThreads(): ShownThread[] {
  const list = useWhispers((whispers) => whispers.list)
  const byId = useParticipants((participants) => participants.byId)
  return useMemo(() => shownThreads(list, byId), [list, byId])
}

export const useShownThread = (threadId: string | null) => useShownThreads().find(({ id }) => id === threadId)

/** `shortened` stands for the names of a group without a title, where they wouldn't all fit. */
export function threadTitle({ isGroup, title, people }: ShownThread, shortened?: string | null): string {
  const names = people.map(({ name }) => name)
  return isGroup ? title || shortened || names.join(', ') : names.join(' ↔ ')
}

/** The first two names and how many follow; nothing for a pair. Chinese counts everybody: "甲、乙 等 5 人". */
export function extraMembers({ people }: ShownThread) {
  const [first, second, ...others] = people
  if (!first || !second || !others.length) return null
  const n = getLocale() === 'zh-CN' ? people.length : others.length
  return { a: first.name, b: second.name, n, isOne: others.length === 1 }
}
