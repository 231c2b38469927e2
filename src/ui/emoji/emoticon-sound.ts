import { readStored, writeStored } from '@/core/storage'
import { createStore } from '@/core/store'
import { emoticonSoundUrl } from '@/core/text/emoticons'

const MUTED_KEY = 'mirvox.soundMuted'

const useSoundMute = createStore<{ muted: boolean; setMuted(muted: boolean): void }>((set) => ({
  muted: readStored(MUTED_KEY) === 'true',
  setMuted(muted) {
    writeStored(MUTED_KEY, String(muted))
    set({ muted })
  },
}))

const players = new Map<string, HTMLAudioElement>()

/** Silent while sounds are muted, and in a build that has none. */
export function playEmoticonSound(key: string): void {
  const url = emoticonSoundUrl(key)
  if (!url || useSoundMute.getState().muted) return
  const player = players.get(key) ?? new Audio(url)
  players.set(key, player)
  player.currentTime = 0
  // Browsers refuse to play before the first gesture.
  player.play().catch(() => {})
}
