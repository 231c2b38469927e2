import type { NotesPayload } from '@/core/api/live/interviews'
import { get, path, post, put } from '@/core/api/request'
import { normalizeCallScene, normalizeInterviewState, normalizeSceneRequirements } from './interview-records'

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
