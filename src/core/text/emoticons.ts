import { EMOTICON_ROWS } from './emoticon-table'

export interface Emoticon {
  key: string
  label: string
  frames: number
  /** The first is what a pick inserts, and what shows when the sprite can't. */
  shortcodes: [string, ...string[]]
}

export const ANIMATED_EMOTICONS: readonly Emoticon[] = EMOTICON_ROWS.map(([key, label, frames, word, ...more]) => ({
  key,
  label,
  frames,
  shortcodes: [`(${word})`, ...more.map((each) => `(${each})`)],
}))

const byKey = new Map(ANIMATED_EMOTICONS.map((emoticon) => [emoticon.key, emoticon]))
const byShortcode = new Map(ANIMATED_EMOTICONS.flatMap((each) => each.shortcodes.map((code) => [code, each] as const)))

export const emoticonByKey = (key: string) => byKey.get(key)
export const emoticonByShortcode = (code: string) => byShortcode.get(code.toLowerCase())

/** Global, so use it with `matchAll` or `replace`, which leave its position alone. */
export const EMOTICON_SHORTCODE_PATTERN = new RegExp(
  [...byShortcode.keys()]
    .sort((a, b) => b.length - a.length)
    .map((code) => code.replace(/[()]/g, '\\$&'))
    .join('|'),
  'gi',
)

export const EMOTICON_FRAME_MS = 50
export const INLINE_EMOTICON_PX = 20
export const EMOTICON_SOUND_BASE: string = (import.meta.env?.EMOTICON_SOUND_BASE ?? '').replace(/\/+$/, '')

export const emoticonSpriteUrl = (key: string) => `/skype-emojis/anim/${key}.png`
export const emoticonSoundUrl = (key: string) => (EMOTICON_SOUND_BASE ? `${EMOTICON_SOUND_BASE}/${key}.mp3` : null)

export const STANDARD_EMOJI_SET: readonly string[] =
  '😀 😄 😅 😂 🥹 🙂 😊 😉 😎 🤔 😌 😴 😢 😭 🥲 😤 😡 😱 🤯 🤗 🥳 🤝 👀 💀 👍 👎 👏 🙌 🙏 🫡 💪 ✌️ 🤞 🫠 🌤️ ✨ 🔥 💯 💡 ✅ ❌ ⚠️ 📌 🎯 🚀 💬 📎 ❤️'.split(
    ' ',
  )
export const REACTION_BAR_EMOJIS: readonly string[] = ['👍', '❤️', '👀', '🌤️', '🔥', '👏', '✅', '🎯', '📌']
export const QUICK_REACTIONS: readonly string[] = ['👍', '❤️', '😂', '😮', '😢', '🙏']

const pictureUrl = (emoji: string) =>
  `/emoji/${[...emoji].map((each) => each.codePointAt(0)?.toString(16)).join('-')}.svg`

/**
 * The addresses at which an emoji's picture may stand, to be tried in order before falling back to text.
 * The picture set keeps U+FE0F in the names of joined sequences, though not in all of them.
 */
export function emojiImageUrls(emoji: string): string[] {
  const bare = emoji.replaceAll('\uFE0F', '')
  return (emoji.includes('\u200D') && bare !== emoji ? [emoji, bare] : [bare]).map(pictureUrl)
}
