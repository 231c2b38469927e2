import { useState } from 'react'

/** Fills a frame that has its size already; a picture that can't be loaded leaves the frame empty. */
export function FramedPicture({ src }: { src?: string }) {
  const [brokenSrc, setBrokenSrc] = useState<string>()
  if (!src || src === brokenSrc) return null
  return (
    <img
      src={src}
      alt=""
      loading="lazy"
      decoding="async"
      referrerPolicy="no-referrer"
      draggable={false}
      onError={() => setBrokenSrc(src)}
    />
  )
}
