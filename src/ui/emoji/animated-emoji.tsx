import { type CSSProperties, type ReactNode, useEffect, useRef, useState } from 'react'
import {
  EMOTICON_FRAME_MS,
  EMOTICON_SHORTCODE_PATTERN,
  EMOTICON_SOUND_BASE,
  emoticonByKey,
  emoticonByShortcode,
  emoticonSpriteUrl,
  INLINE_EMOTICON_PX,
} from '@/core/text/emoticons'
import { joinClassNames } from '../class-names'
import { cssVars } from '../css-vars'
import { playEmoticonSound } from './emoticon-sound'

const SHORTEST_CYCLE_MS = 400

export const emoticonSpriteStyle = (key: string, frames: number, size: number): CSSProperties => ({
  width: size,
  height: size,
  marginBottom: 1,
  ...cssVars({
    'skype-url': `url("${emoticonSpriteUrl(key)}")`,
    'skype-cycle-frames': frames,
    'skype-cycle-y': `-${size * frames}px`,
    'skype-cycle-dur': `${Math.max(SHORTEST_CYCLE_MS, frames * EMOTICON_FRAME_MS)}ms`,
  }),
})

/** A background that fails to load says nothing; a picture of the same address does. */
function useSpriteFailed(key: string | undefined): boolean {
  const [failedKey, setFailedKey] = useState<string | null>(null)
  useEffect(() => {
    if (!key) return
    const probe = new Image()
    probe.onerror = () => setFailedKey(key)
    probe.src = emoticonSpriteUrl(key)
  }, [key])
  return failedKey === key
}

function useSoundOnSight(key: string, wanted: boolean) {
  const element = useRef<HTMLSpanElement>(null)
  const played = useRef(false)
  useEffect(() => {
    if (!wanted || !EMOTICON_SOUND_BASE || played.current || !element.current) return
    const watcher = new IntersectionObserver(
      (sightings) => {
        if (!sightings.some((sighting) => sighting.intersectionRatio >= 0.5)) return
        played.current = true
        watcher.disconnect()
        playEmoticonSound(key)
      },
      { threshold: 0.5 },
    )
    watcher.observe(element.current)
    return () => watcher.disconnect()
  }, [key, wanted])
  return element
}

interface AnimatedEmojiProps {
  /** The emoticon's key. */
  name: string
  size?: number
  className?: string
  autoPlaySound?: boolean
}

export function AnimatedEmoji({
  name,
  size = INLINE_EMOTICON_PX,
  className,
  autoPlaySound = true,
}: AnimatedEmojiProps) {
  const emoticon = emoticonByKey(name)
  const failed = useSpriteFailed(emoticon?.key)
  const element = useSoundOnSight(name, autoPlaySound)

  if (!emoticon || failed) {
    const fontSize = Math.max(11, Math.round(size * 0.55))
    return (
      <span className="kv-emoticon-code" style={{ fontSize }} title={emoticon?.label ?? name}>
        {emoticon?.shortcodes[0] ?? `(${name})`}
      </span>
    )
  }
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the sound is an ornament; a tab stop for each would bury the text
    <span
      ref={element}
      role="img"
      aria-label={emoticon.label}
      title={emoticon.label}
      data-skype-emoji={name}
      data-skype-frames={emoticon.frames}
      className={joinClassNames(className, autoPlaySound && 'cursor-pointer', 'skype-emoji-anim')}
      style={emoticonSpriteStyle(name, emoticon.frames, size)}
      onClick={() => playEmoticonSound(name)}
    />
  )
}

/** A plain text, such as a conversation's preview, with its shortcodes drawn as silent emoticons. */
export function EmoticonText({ body, emojiSize = 14 }: { body: string; emojiSize?: number }): ReactNode {
  if (!body.includes('(')) return body
  const pieces: ReactNode[] = []
  let position = 0
  for (const { 0: code, index } of body.matchAll(EMOTICON_SHORTCODE_PATTERN)) {
    const emoticon = emoticonByShortcode(code)
    if (!emoticon) continue
    pieces.push(
      body.slice(position, index),
      <AnimatedEmoji key={index} name={emoticon.key} size={emojiSize} autoPlaySound={false} />,
    )
    position = index + code.length
  }
  return [...pieces, body.slice(position)]
}
