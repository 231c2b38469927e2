import { type KeyboardEvent, type ReactNode, useState } from 'react'
import { EMOJI_TAB_KEY, type EmojiTab, storedEmojiTab } from '@/core/chat/preferences'
import { useBaseTranslate } from '@/core/i18n'
import { writeStored } from '@/core/storage'
import { ANIMATED_EMOTICONS, STANDARD_EMOJI_SET } from '@/core/text/emoticons'
import { cssVars } from '@/ui/css-vars'
import { AnimatedEmoji } from '@/ui/emoji/animated-emoji'
import { EmojiGlyph } from '@/ui/emoji/emoji-glyph'
import { playEmoticonSound } from '@/ui/emoji/emoticon-sound'
import { runKeyAction } from '@/ui/keyboard'
import { useEscapeToClose } from '@/ui/layers/escape-stack'
import { Popover } from '@/ui/layers/popover'
import { Segments } from '@/ui/segments'
import { keepFocus } from '@/ui/suggestions/suggestion-list'
import { SURFACE_TEXTS, type Surface } from './surfaces'
import './emoji-picker.css'

interface PickerProps {
  /** With an emoji, or an emoticon's shortcode. */
  onPick(text: string): void
  onClose(): void
}

interface Cell {
  text: string
  title: string
  picture: ReactNode
  sound?: string
}

const TABS = ['std', 'skype'] as const

const GRIDS: Record<Surface, Record<EmojiTab, { columns: number; size: number }>> = {
  desktop: { std: { columns: 6, size: 20 }, skype: { columns: 7, size: 26 } },
  phone: { std: { columns: 8, size: 22 }, skype: { columns: 7, size: 28 } },
}

function cellsOf(surface: Surface, tab: EmojiTab): Cell[] {
  const { size } = GRIDS[surface][tab]
  if (tab === 'std') {
    return STANDARD_EMOJI_SET.map((text) => ({ text, title: text, picture: <EmojiGlyph emoji={text} size={size} /> }))
  }
  return ANIMATED_EMOTICONS.map(({ key, label, shortcodes: [text] }) => ({
    text,
    picture: <AnimatedEmoji name={key} size={size} autoPlaySound={false} />,
    ...(surface === 'phone' ? { title: label } : { title: `${label} — ${text}`, sound: key }),
  }))
}

/** One tab stop; the arrow keys move in it. */
function EmojiGrid({ cells, columns, onPick }: { cells: Cell[]; columns: number; onPick(text: string): void }) {
  const [stop, setStop] = useState(0)

  function move(event: KeyboardEvent<HTMLElement>) {
    const buttons = event.currentTarget.parentElement?.querySelectorAll('button')
    const by = (step: number) => () => buttons?.[stop + step]?.focus()
    runKeyAction(event, { ArrowLeft: by(-1), ArrowRight: by(1), ArrowUp: by(-columns), ArrowDown: by(columns) })
  }

  return (
    <div className="kv-emoji-grid" style={cssVars({ columns })}>
      {cells.map(({ text, title, picture, sound }, index) => (
        <button
          key={text}
          type="button"
          title={title}
          aria-label={title}
          tabIndex={index === stop ? 0 : -1}
          data-autofocus={index === 0 || undefined}
          onFocus={() => setStop(index)}
          onKeyDown={move}
          onClick={() => {
            onPick(text)
            if (sound) playEmoticonSound(sound)
          }}
        >
          {picture}
        </button>
      ))}
    </div>
  )
}

function EmojiTabs(props: { surface: Surface; tab: EmojiTab; onTab(tab: EmojiTab): void; onPick(text: string): void }) {
  const { surface, tab, onTab, onPick } = props
  const t = useBaseTranslate()
  const texts = SURFACE_TEXTS[surface]
  const choices = TABS.map((key) => ({ key, label: t(texts[key]) }))
  return (
    <>
      <Segments label={t(texts.emoji)} choices={choices} value={tab} onChange={onTab} />
      <EmojiGrid key={tab} cells={cellsOf(surface, tab)} columns={GRIDS[surface][tab].columns} onPick={onPick} />
    </>
  )
}

/** The desktop's: it floats above its button and remembers its tab. */
export function EmojiPicker({ onPick, ...popover }: PickerProps & { anchor: Element; keepFocus: boolean }) {
  const t = useBaseTranslate()
  const [tab, setTab] = useState(storedEmojiTab)

  function choose(chosen: EmojiTab) {
    setTab(chosen)
    writeStored(EMOJI_TAB_KEY, chosen)
  }

  return (
    <Popover
      {...popover}
      label={t('chat.emoji')}
      placement="top-start"
      gap={8}
      className="kv-emoji-picker"
      data-tab={tab}
    >
      <EmojiTabs surface="desktop" tab={tab} onTab={choose} onPick={onPick} />
    </Popover>
  )
}

/** The phone's: it stands below the tools and stays open for more. */
export function EmojiPanel({ onPick, onClose }: PickerProps) {
  const [tab, setTab] = useState<EmojiTab>('std')
  useEscapeToClose(onClose)
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the focus in the field
    <div className="kv-emoji-panel" onMouseDown={keepFocus}>
      <EmojiTabs surface="phone" tab={tab} onTab={setTab} onPick={onPick} />
    </div>
  )
}
