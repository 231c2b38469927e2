import type { ChainedCommands, Editor } from '@tiptap/core'
import { useEditorState } from '@tiptap/react'
import { Fragment, type ReactNode } from 'react'
import { localizeShortcut } from '@/core/device/shortcuts'
import { useBaseTranslate } from '@/core/i18n'
import { IconButton } from '@/ui/button'
import {
  IconBold,
  IconCode,
  IconCodeBlock,
  IconItalic,
  IconList,
  IconNumberedList,
  IconQuote,
  IconRedo,
  IconStrike,
  IconUndo,
} from '@/ui/icons'
import { keepFocus } from '@/ui/suggestions/suggestion-list'
import { ImageInsertButton, LinkButton, type ToolProps } from './insert-buttons'

const format = <const Label,>(
  label: Label,
  face: ReactNode,
  type: string,
  toggle: (chain: ChainedCommands) => ChainedCommands,
  attrs?: object,
) => ({
  label,
  face,
  toggle,
  isActive: (editor: Editor) => editor.isActive(type, attrs),
})

const heading = (level: 1 | 2 | 3) =>
  format(`docEdit.heading${level}`, <b>H{level}</b>, 'heading', (chain) => chain.toggleHeading({ level }), { level })

const GROUPS = [
  [
    format('docEdit.bold', <IconBold />, 'bold', (chain) => chain.toggleBold()),
    format('docEdit.italic', <IconItalic />, 'italic', (chain) => chain.toggleItalic()),
    format('docEdit.strikethrough', <IconStrike />, 'strike', (chain) => chain.toggleStrike()),
  ],
  [heading(1), heading(2), heading(3)],
  [
    format('docEdit.bulletList', <IconList />, 'bulletList', (chain) => chain.toggleBulletList()),
    format('docEdit.orderedList', <IconNumberedList />, 'orderedList', (chain) => chain.toggleOrderedList()),
    format('docEdit.quote', <IconQuote />, 'blockquote', (chain) => chain.toggleBlockquote()),
  ],
  [
    format('docEdit.inlineCode', <IconCode />, 'code', (chain) => chain.toggleCode()),
    format('docEdit.codeBlock', <IconCodeBlock />, 'codeBlock', (chain) => chain.toggleCodeBlock()),
  ],
]

export function DocumentToolbar({ editor, disabled }: ToolProps) {
  const t = useBaseTranslate()
  const { active, link, canUndo, canRedo } = useEditorState({
    editor,
    selector: () => ({
      active: GROUPS.map((group) => group.map(({ isActive }) => isActive(editor))),
      link: editor.isActive('link'),
      canUndo: editor.can().undo(),
      canRedo: editor.can().redo(),
    }),
  })
  const focused = () => editor.chain().focus()

  return (
    <div className="kv-doc-tools" role="toolbar" aria-label={t('docEdit.toolbarAria')} onMouseDown={keepFocus}>
      {GROUPS.map((group, groupIndex) => (
        <Fragment key={group[0]?.label}>
          {groupIndex > 0 && <i />}
          {group.map(({ label, face, toggle }, index) => (
            <IconButton
              key={label}
              label={localizeShortcut(t(label))}
              aria-pressed={!disabled && active[groupIndex]?.[index]}
              disabled={disabled}
              onClick={() => toggle(focused()).run()}
            >
              {face}
            </IconButton>
          ))}
        </Fragment>
      ))}
      <LinkButton editor={editor} disabled={disabled} active={link} />
      <ImageInsertButton editor={editor} disabled={disabled} />
      <i />
      <IconButton
        label={localizeShortcut(t('docEdit.undo'))}
        disabled={disabled || !canUndo}
        onClick={() => focused().undo().run()}
      >
        <IconUndo />
      </IconButton>
      <IconButton
        label={localizeShortcut(t('docEdit.redo'))}
        disabled={disabled || !canRedo}
        onClick={() => focused().redo().run()}
      >
        <IconRedo />
      </IconButton>
    </div>
  )
}
