import type { Slots } from '@/core/slots'
import { useConversations } from '@/core/stores/conversations'
import { useParticipants } from '@/core/stores/participants'
import { AgentEditor } from './agent-editor'
import { SelfServeEditForm } from './self-serve-edit-form'

function refreshColleagues(): void {
  void useParticipants.getState().refresh()
  void useConversations.getState().reload()
}

export function AgentEditorDialog({ agent, onClose, onSaved = refreshColleagues }: Slots['AgentEditorDialog']) {
  return agent?.selfServe ? (
    <SelfServeEditForm agent={agent} onClose={onClose} onSaved={onSaved} />
  ) : (
    <AgentEditor agent={agent} onClose={onClose} onSaved={onSaved} />
  )
}
