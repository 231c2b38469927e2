// `npm run pictures` draws everything in public/ anew.
import { ANIMATED_EMOTICONS, emoticonSpriteUrl } from '../../src/core/text/emoticons'
import { draw, publish } from './canvas'
import { emoticonStrip } from './emoticon-strip'
import { CAST } from './portrait-cast'
import { everyone, PORTRAIT_BOX, portrait } from './portrait-drawing'

/** The character for a person, drawn as a mountain whose two slopes lean on each other. */
const MARK = `<rect width="48" height="48" rx="12" fill="#2563EB"/>
<g fill="none" stroke-width="7.6" stroke-linecap="round">
  <path d="M24.6 20.5C27 29.5 32 34.8 39 37.3" stroke="#A6C3FB"/>
  <path d="M24.8 10.7C24.8 23.5 19 33 9 37.3" stroke="#fff"/>
</g>`
const MARK_SIZES = { '/logo.png': 192, '/favicon-32.png': 32, '/icon-192.png': 192, '/icon.png': 512 }

for (const [address, size] of Object.entries(MARK_SIZES)) {
  await publish(address, draw(MARK, '0 0 48 48', size).png({ palette: true }))
}

await publish('/everyone.png', draw(everyone(), PORTRAIT_BOX, 192).png({ palette: true }))

for (const [index, sitter] of CAST.entries()) {
  const picture = draw(portrait(sitter), PORTRAIT_BOX, 256).jpeg({ quality: 86, mozjpeg: true })
  await publish(`/kovra-avatars/lib-${String(index + 1).padStart(2, '0')}.jpg`, picture)
}

for (const emoticon of ANIMATED_EMOTICONS) await publish(emoticonSpriteUrl(emoticon.key), emoticonStrip(emoticon))
