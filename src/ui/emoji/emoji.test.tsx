import { readFileSync } from 'node:fs'
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { ANIMATED_EMOTICONS, emoticonSpriteUrl } from '@/core/text/emoticons'
import { EmoticonText } from './animated-emoji'
import { EmojiGlyph } from './emoji-glyph'

test('a joined emoji tries its picture with the selector, then without, then stands as text', () => {
  const { container } = render(<EmojiGlyph emoji="🏳️‍🌈" />)
  for (const name of ['1f3f3-fe0f-200d-1f308', '1f3f3-200d-1f308']) {
    expect(screen.getByRole('img').getAttribute('src')).toBe(`/emoji/${name}.svg`)
    fireEvent.error(screen.getByRole('img'))
  }
  expect(container.textContent).toBe('🏳️‍🌈')
})

test('a preview draws its shortcodes and leaves other parentheses alone', () => {
  const { container } = render(<EmoticonText body="at 3 (OK) in (B)" />)
  expect(container.textContent).toBe('at 3  in (B)')
  expect(screen.getByRole('img', { name: 'Yes' }).style.getPropertyValue('--skype-cycle-y')).toBe(`-${14 * 39}px`)
})

test('every emoticon has a strip with as many frames as its row says', () => {
  for (const { key, frames } of ANIMATED_EMOTICONS) {
    const png = readFileSync(`public${emoticonSpriteUrl(key)}`)
    const [width, height] = [png.readUInt32BE(16), png.readUInt32BE(20)]
    expect(height / width, key).toBe(frames)
  }
})
