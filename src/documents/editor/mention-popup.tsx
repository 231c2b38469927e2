import type { Editor } from '@tiptap/core'
import type { SuggestionOptions, SuggestionProps } from '@tiptap/suggestion'
import { useEffect, useSyncExternalStore } from 'react'
import { createPortal } from 'react-dom'
import type { Participant } from '@/core/chat/participant'
import { useBaseTranslate } from '@/core/i18n'
import { dotted } from '@/core/rules/lists'
import { clamp } from '@/core/rules/values'
import { createSignal } from '@/core/signal'
import { useParticipants } from '@/core/stores/participants'
import { Avatar } from '@/ui/avatars/avatar'
import { SuggestionList } from '@/ui/suggestions/suggestion-list'
import { useSuggestions } from '@/ui/suggestions/use-suggestions'
import { rankMentionCandidates } from './mentions'

const [WIDTH, HEIGHT, MARGIN] = [260, 280, 8]

/** Joins the editor's suggestion plug-in, which is made once, to the popup, which React draws. */
export function createMentionSuggestion() {
  const changes = createSignal<void>('mention')
  const link = { shown: null as SuggestionProps | null, handleKey: (_: KeyboardEvent) => false }
  function show(shown: SuggestionProps | null) {
    link.shown = shown
    changes.emit()
  }
  const options: Omit<SuggestionOptions, 'editor'> = {
    char: '@',
    allowSpaces: false,
    allowedPrefixes: null,
    render: () => ({
      onStart: show,
      onUpdate: (props) => link.shown && show(props),
      onExit: () => show(null),
      onKeyDown({ event }) {
        if (!link.shown) return false
        if (event.key !== 'Escape') return link.handleKey(event)
        // It would close the peek round the editor too.
        event.stopPropagation()
        show(null)
        return true
      },
    }),
  }
  return { options, link, subscribe: changes.on, close: () => show(null) }
}

export function MentionPopup({
  editor,
  suggestion,
}: {
  editor: Editor
  suggestion: ReturnType<typeof createMentionSuggestion>
}) {
  const t = useBaseTranslate()
  const { link, subscribe, close } = suggestion
  const shown = useSyncExternalStore(subscribe, () => link.shown)
  const present = Object.values(useParticipants(({ byId }) => byId)).filter(({ departedAt }) => !departedAt)
  const suggestions = useSuggestions({
    items: shown ? rankMentionCandidates(present, shown.query) : [],
    query: shown?.query ?? '',
    onPick: ({ id, name }) => shown?.command({ id, label: name }),
    onClose: close,
  })

  useEffect(() => {
    link.handleKey = (event) => (suggestions.open ? suggestions.handleKey(event) : event.key === 'Tab')
    for (const [name, value] of Object.entries(suggestions.fieldAria)) {
      if (value) editor.view.dom.setAttribute(name, value)
      else editor.view.dom.removeAttribute(name)
    }
  })
  useEffect(() => {
    editor.on('blur', close)
    return () => void editor.off('blur', close)
  }, [editor, close])

  const caret = shown?.clientRect?.()
  if (!caret) return null
  const above = caret.bottom + HEIGHT > innerHeight && caret.top > HEIGHT
  const place = {
    top: caret.top,
    height: caret.height,
    left: clamp(caret.left, MARGIN, innerWidth - WIDTH - MARGIN),
    width: WIDTH,
  }
  const row = (person: Participant) => ({
    key: person.id,
    face: <Avatar p={person} size={24} showStatus={false} />,
    title: person.name,
    hint: dotted(t(person.kind === 'agent' ? 'docEdit.mentionAgent' : 'docEdit.mentionHuman'), person.role),
  })

  return createPortal(
    <div className="kovra-shell kv-doc-mentions" style={place}>
      <SuggestionList suggestions={suggestions} label={t('docEdit.mentionList')} above={above || undefined} row={row} />
      {!suggestions.open && (
        <div role="status" className="kv-popover kv-suggestions" data-above={above || undefined}>
          <p>{t('docEdit.mentionNone')}</p>
        </div>
      )}
    </div>,
    document.body,
  )
}
