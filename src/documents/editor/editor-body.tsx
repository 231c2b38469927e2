import { EditorContent, useEditor } from '@tiptap/react'
import { memo, useEffect, useMemo } from 'react'
import { translateBase } from '@/core/i18n'
import type { PresenceUser } from '@/core/rules/knowledge/documents'
import { useSession } from '@/core/session/session'
import type { DocumentSyncSession } from '../sync/session'
import { editorExtensions } from './extensions'
import { repairImages } from './images'
import { createMentionSuggestion, MentionPopup } from './mention-popup'
import { notifyMentions } from './mentions'
import { DocumentToolbar } from './toolbar'

interface BodyProps extends PresenceUser {
  documentId: string
  session: DocumentSyncSession
  editable: boolean
  /** Until then a reader's text is editable too. */
  isRightKnown: boolean
}

export const DocumentEditorBody = memo(({ documentId, session, user, editable, isRightKnown }: BodyProps) => {
  const name = useSession((held) => held.user?.name ?? user.name)
  const mentions = useMemo(createMentionSuggestion, [])
  const editor = useEditor(
    {
      extensions: editorExtensions(session, user, mentions.options),
      editable: false,
      // Its rules stand in `editor.css`, inside our layers.
      injectCSS: false,
      editorProps: {
        attributes: {
          class: 'kv-doc-text',
          role: 'textbox',
          'aria-multiline': 'true',
          'aria-label': translateBase('docEdit.textAria'),
          tabindex: '0',
        },
      },
    },
    [session],
  )

  useEffect(() => {
    editor.setEditable(editable, false)
    editor.view.dom.ariaReadOnly = String(!editable)
  }, [editor, editable])
  useEffect(() => session.awareness.setLocalStateField('user', { ...user, name }), [session, user, name])
  useEffect(() => notifyMentions(editor, documentId), [editor, documentId])
  // A new address is a change of the document, which the server would refuse a reader.
  useEffect(() => (isRightKnown ? repairImages(editor) : undefined), [editor, isRightKnown])

  return (
    <>
      <DocumentToolbar editor={editor} disabled={!editable} />
      <EditorContent editor={editor} className="kv-scroll kv-doc-scroll" />
      <MentionPopup editor={editor} suggestion={mentions} />
    </>
  )
})
