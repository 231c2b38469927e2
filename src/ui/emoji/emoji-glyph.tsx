import { useState } from 'react'
import { emojiImageUrls } from '@/core/text/emoticons'
import { joinClassNames } from '../class-names'

/** One emoji as a picture that looks the same on every system; as text where the set has none. */
export function EmojiGlyph({ emoji, size = 16, className }: { emoji: string; size?: number; className?: string }) {
  const [missing, setMissing] = useState<string[]>([])
  const src = emojiImageUrls(emoji).find((url) => !missing.includes(url))
  const classes = joinClassNames('kv-emoji', className)
  if (!src) {
    return (
      <span className={classes} style={{ fontSize: size }}>
        {emoji}
      </span>
    )
  }
  return (
    <img
      className={classes}
      src={src}
      alt={emoji}
      width={size}
      height={size}
      draggable={false}
      onError={() => setMissing([...missing, src])}
    />
  )
}
