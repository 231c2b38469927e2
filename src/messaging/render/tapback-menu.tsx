import { hapticLight } from '@/core/device/haptics'
import { useTranslate } from '@/core/i18n'
import { QUICK_REACTIONS } from '@/core/text/emoticons'
import { cssVars } from '@/ui/css-vars'
import { EmojiGlyph } from '@/ui/emoji/emoji-glyph'
import { ActionSheet } from '@/ui/layers/action-sheet'
import type { ContextMenuItem } from '@/ui/layers/menu-item'
import type { Point } from '@/ui/layers/placement'
import './tapback-menu.css'

interface TapbackMenuProps {
  anchor: Point
  actions: ContextMenuItem[]
  isMine(emoji: string): boolean
  /** Without it there is no row of reactions. */
  onReact?(emoji: string): void
  onClose(): void
}

/** The menu of a long-pressed message: quick reactions over its actions. */
export function TapbackMenu({ anchor, actions, isMine, onReact, onClose }: TapbackMenuProps) {
  const t = useTranslate()
  const reactions = onReact && (
    <div className="kv-tapback">
      {QUICK_REACTIONS.map((emoji, place) => (
        <button
          key={emoji}
          type="button"
          aria-label={t('msgview.react', { emoji })}
          aria-pressed={isMine(emoji)}
          style={cssVars({ place })}
          onClick={() => {
            void hapticLight()
            onReact(emoji)
            onClose()
          }}
        >
          <EmojiGlyph emoji={emoji} size={22} />
        </button>
      ))}
    </div>
  )
  return <ActionSheet anchor={anchor} width={256} edge={12} header={reactions} items={actions} onClose={onClose} />
}
