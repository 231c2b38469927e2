import { useCallback, useEffect, useRef, useState } from 'react'

export const VOICE_GENDER_LABELS = { female: '女声', male: '男声', neutral: '中性' }

const SILENT = { playing: null as string | null, loading: null as string | null, error: null as string | null }

/** Plays one sample at a time. A sample that is still loading when the next is asked for is never heard. */
export function useVoicePreview(loadSample: (voiceId: string) => Promise<Blob>) {
  const [state, setState] = useState(SILENT)
  const current = useRef<{ audio?: HTMLAudioElement } | null>(null)

  const stop = useCallback(() => {
    const audio = current.current?.audio
    current.current = null
    audio?.pause()
    if (audio) URL.revokeObjectURL(audio.src)
    setState(SILENT)
  }, [])
  useEffect(() => stop, [stop])

  async function play(id: string): Promise<void> {
    stop()
    const mine: { audio?: HTMLAudioElement } = {}
    const isCurrent = () => current.current === mine
    current.current = mine
    setState({ ...SILENT, loading: id })
    try {
      const sample = await loadSample(id)
      if (!isCurrent()) return
      mine.audio = new Audio(URL.createObjectURL(sample))
      mine.audio.onended = () => isCurrent() && stop()
      await mine.audio.play()
      if (isCurrent()) setState({ ...SILENT, playing: id })
    } catch {
      if (!isCurrent()) return
      stop()
      setState({ ...SILENT, error: '试听没有放出来，稍后再试。' })
    }
  }

  return { ...state, play, stop }
}
