import type { MouseEvent, ReactNode } from 'react'
import { useBaseTranslate } from '@/core/i18n'
import { IconButton } from '@/ui/button'
import { IconAt, IconPaperclip, IconSmile } from '@/ui/icons'
import { keepFocus } from '@/ui/suggestions/suggestion-list'
import { useFileChooser } from './file-sources'
import { SURFACE_TEXTS } from './surfaces'
import type { Composer } from './use-composer'
import './composer.css'

interface ComposerToolsProps {
  composer: Composer
  emojiOpen: boolean
  onEmoji(event: MouseEvent<HTMLElement>): void
  onEmojiLikely(): void
  /** The send button. */
  children: ReactNode
}

export function ComposerTools({ composer, emojiOpen, onEmoji, onEmojiLikely, children }: ComposerToolsProps) {
  const t = useBaseTranslate()
  const texts = SURFACE_TEXTS[composer.surface]
  const { input, choose } = useFileChooser(composer.attach)
  const { begin, suggestions } = composer.mentions

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the focus in the field
    <div className="kv-composer-tools" onMouseDown={keepFocus}>
      {input}
      <IconButton label={t(texts.attach)} onClick={choose}>
        <IconPaperclip />
      </IconButton>
      <IconButton label={t(texts.mention)} aria-expanded={suggestions.open} onClick={begin}>
        <IconAt />
      </IconButton>
      <IconButton label={t(texts.emoji)} aria-expanded={emojiOpen} onClick={onEmoji} onPointerEnter={onEmojiLikely}>
        <IconSmile />
      </IconButton>
      {children}
    </div>
  )
}
