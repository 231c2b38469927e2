// Each participant's picture is downloaded once and then shown from memory, however many avatars ask at a time.
import { useEffect, useState } from 'react'
import { IS_NATIVE_APP } from '@/core/device/surface'
import { whenIdle } from '@/core/device/when-idle'
import { onContextChange } from '@/core/session/session'
import { createSignal } from '@/core/signal'
import { useParticipants } from '@/core/stores/participants'
import { onEvent } from '@/core/transport/events'

/** Time for the avatars that still show a dropped picture to change to the new one. */
const AVATAR_REVOKE_DELAY_MS = 5000

/** A list of faces asks for dozens at once, and what the person came to read must not wait for them. */
const LONGEST_WAIT_MS = 300

interface AvatarCacheEntry {
  participantId: string
  loading: Promise<string>
  src?: string
}

// The address is part of the key: a stale record of someone, drawn beside a fresh one, must not evict it.
const keyOf = (participantId: string, url: string) => `${participantId} ${url}`
const entries = new Map<string, AvatarCacheEntry>()
const dropped = createSignal<string | null>('avatars')

/** Answers the plain address for a picture that can't be held: another origin's, a missing one. */
async function download(url: string): Promise<string> {
  await new Promise<void>((resolve) => whenIdle(resolve, { timeout: LONGEST_WAIT_MS }))
  try {
    const response = await fetch(url)
    const picture = response.ok && (await response.blob())
    // An object address has our origin; an SVG opened from it could run script there.
    return picture && /^image\/(?!svg)/.test(picture.type) ? URL.createObjectURL(picture) : url
  } catch {
    return url
  }
}

async function fetchAvatarObjectUrl(participantId: string, url: string): Promise<string> {
  const key = keyOf(participantId, url)
  const entry = entries.get(key) ?? { participantId, loading: download(url) }
  entries.set(key, entry)
  entry.src = await entry.loading
  return entry.src
}

function drop(participantId: string | null): void {
  for (const [key, entry] of entries) {
    if (participantId !== null && entry.participantId !== participantId) continue
    entries.delete(key)
    void entry.loading.then((src) => setTimeout(() => URL.revokeObjectURL(src), AVATAR_REVOKE_DELAY_MS))
  }
  dropped.emit(participantId)
}

export const invalidateAvatar = (participantId: string) => drop(participantId)
export const clearAvatarCache = () => drop(null)

onContextChange(clearAvatarCache)
useParticipants.subscribe(({ loaded }, before) => before.loaded && !loaded && clearAvatarCache())
onEvent('participants.avatar', ({ participantId }) => invalidateAvatar(participantId))

/** `null` until the picture is there: showing its plain address meanwhile would download it twice. */
export function useCachedAvatarSrc(participantId: string, url: string | null | undefined): string | null {
  const key = keyOf(participantId, url ?? '')
  const [shown, setShown] = useState({ key, src: entries.get(key)?.src })

  useEffect(() => {
    if (!url || IS_NATIVE_APP) return
    let asked = 0
    const ask = async () => {
      const turn = ++asked
      const src = await fetchAvatarObjectUrl(participantId, url)
      if (turn === asked) setShown((held) => (held.key === key && held.src === src ? held : { key, src }))
    }
    void ask()
    const stop = dropped.on((id) => (id === null || id === participantId) && ask())
    return () => {
      asked++
      stop()
    }
  }, [participantId, url, key])

  if (!url || IS_NATIVE_APP) return url || null
  return (shown.key === key ? shown.src : entries.get(key)?.src) ?? null
}
