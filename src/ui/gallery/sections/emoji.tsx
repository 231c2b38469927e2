import { ANIMATED_EMOTICONS, STANDARD_EMOJI_SET } from '@/core/text/emoticons'
import { AnimatedEmoji, EmoticonText } from '../../emoji/animated-emoji'
import { EmojiGlyph } from '../../emoji/emoji-glyph'
import { Specimen, useSample } from '../section'

export function Section() {
  const sample = useSample()
  return (
    <>
      <Specimen name="EmojiGlyph; the last ones are joined, or newer than the set">
        {[...STANDARD_EMOJI_SET, '🏳️‍🌈', '👩🏽‍💻', '👁️‍🗨️', '🫩'].map((emoji) => (
          <EmojiGlyph key={emoji} emoji={emoji} size={20} />
        ))}
      </Specimen>
      <Specimen name="AnimatedEmoji">
        {[...ANIMATED_EMOTICONS.map(({ key }) => key), 'unknown'].map((name) => (
          <AnimatedEmoji key={name} name={name} size={26} autoPlaySound={false} />
        ))}
      </Specimen>
      <Specimen name="EmoticonText">
        <p>
          <EmoticonText body={sample('Meet at 3 (yes) in room (B)', '三点见 (yes) 在（B）会议室')} />
        </p>
      </Specimen>
    </>
  )
}
