import type { Editor, EditorEvents } from '@tiptap/core'
import { isChangeOrigin } from '@tiptap/extension-collaboration'
import type { Named } from '@/core/api/common'
import { ws } from '@/core/transport/socket'

const MOST_CANDIDATES = 8

export function rankMentionCandidates<Candidate extends Named>(
  candidates: readonly Candidate[],
  typed: string,
): Candidate[] {
  const query = typed.trim().toLowerCase()
  function scoreOf(candidate: Candidate): number {
    const [id, name] = [candidate.id.toLowerCase(), candidate.name.toLowerCase()]
    if (id.startsWith(query)) return 5
    if (name.startsWith(query)) return 4
    return id.includes(query) ? 2 : Number(name.includes(query))
  }
  return candidates
    .filter(scoreOf)
    .sort((a, b) => scoreOf(b) - scoreOf(a))
    .slice(0, MOST_CANDIDATES)
}

function collectMentionIds(editor: Editor): string[] {
  const ids = new Set<string>()
  editor.state.doc.descendants(({ type, attrs }) => {
    if (type.name === 'mention' && attrs.id) ids.add(attrs.id)
  })
  return [...ids]
}

/** Each person is told once, and only by the window that named them. Returns the way to stop. */
export function notifyMentions(editor: Editor, documentId: string): () => void {
  const known = new Set(collectMentionIds(editor))
  function notify({ transaction }: EditorEvents['update']) {
    const mentionedIds = collectMentionIds(editor).filter((id) => !known.has(id))
    for (const id of mentionedIds) known.add(id)
    if (mentionedIds.length > 0 && !isChangeOrigin(transaction))
      ws.send({ type: 'doc.mention.notify', documentId, mentionedIds })
  }
  editor.on('update', notify)
  return () => editor.off('update', notify)
}
