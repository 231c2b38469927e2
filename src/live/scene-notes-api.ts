import type { NotesPayload } from '@/core/api/live/interviews'
import { get, path, post, put } from '@/core/api/request'
import { translate } from '@/core/i18n'
import { useStatusToast } from '@/core/stores/status-toast'
import { errorCode } from '@/core/transport/api-error'
import { normalizeCallScene, normalizeInterviewState, normalizeSceneRequirements } from './interview-records'
import { editPayload, isApplied, type NoteEdit } from './note-edits'

/** One call's notes and draft, once the call is over. `version` is that of the notes which the person saw. */
export function sceneNotesApi(callId: string) {
  const call = path`/kovra/live/calls/${callId}`
  return {
    load: async () => normalizeCallScene(await get(`${call}/scene`)),

    async regenerate() {
      const { requirements } = await post<{ requirements?: unknown }>(`${call}/requirements`, {})
      return normalizeSceneRequirements(requirements ?? { status: 'pending' })
    },

    async putNotes(version: number, notes: NotesPayload) {
      const answer = await put<{ state?: unknown }>(`${call}/scene/notes`, { version, notes })
      const state = normalizeInterviewState(answer.state)
      if (!state) throw new Error('unknown')
      return state
    },

    createWorkItem: (version: number) => post<{ workItem: { id: string } }>(`${call}/work-item`, { version }),
  }
}

/** Sees through the edits whose editor has gone. Some may have arrived, so only what the notes lack is sent. */
export async function saveRemainingNotes(callId: string, edits: NoteEdit[], attempts = 3): Promise<void> {
  const source = sceneNotesApi(callId)
  try {
    const { state } = await source.load()
    // Only an added note would be doubled by sending it again.
    const missing = edits.filter((edit) => state && !(edit.op === 'add' && isApplied(state, edit)))
    if (state && missing.some((edit) => !isApplied(state, edit)))
      await source.putNotes(state.version, editPayload(state, ...missing))
  } catch (error) {
    if (attempts > 1 && errorCode(error) === 'stale_version') return saveRemainingNotes(callId, edits, attempts - 1)
    useStatusToast.getState().show(translate('live.notes.lost'), 'warn')
  }
}
