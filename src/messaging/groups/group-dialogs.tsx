// One group dialog is open at a time, and its code loads when it opens.
import type { Conversation } from '@/core/chat/conversation'
import type { Participant } from '@/core/chat/participant'
import { onContextChange } from '@/core/session/session'
import { createStore } from '@/core/store'
import { onDemand } from '@/ui/layers/on-demand'

type GroupDialog =
  | { kind: 'create'; pickedIds?: string[] }
  | { kind: 'addToGroup'; participant: Participant }
  | { kind: 'addMembers' | 'leave'; group: Conversation }

const CreateGroupDialog = onDemand(async () => (await import('./create-group-dialog')).CreateGroupDialog)
const AddToGroupDialog = onDemand(async () => (await import('./add-to-group-dialog')).AddToGroupDialog)
const AddMembersDialog = onDemand(async () => (await import('./add-members-dialog')).AddMembersDialog)
const LeaveGroupDialog = onDemand(async () => (await import('./leave-group-dialog')).LeaveGroupDialog)

const useGroupDialog = createStore<{ dialog: GroupDialog | null }>(() => ({ dialog: null }))

export const openGroupDialog = (dialog: GroupDialog) => useGroupDialog.setState({ dialog })
const close = () => useGroupDialog.setState({ dialog: null })

onContextChange(close)

/** Draws whichever dialog `openGroupDialog` asked for. It stands above both shells, so a resized window keeps it. */
export function GroupDialogs() {
  const { dialog } = useGroupDialog()
  switch (dialog?.kind) {
    case 'create':
      return <CreateGroupDialog initialPickedIds={dialog.pickedIds} onClose={close} />
    case 'addToGroup':
      return <AddToGroupDialog participant={dialog.participant} onClose={close} />
    case 'addMembers':
      return <AddMembersDialog group={dialog.group} onClose={close} />
    case 'leave':
      return <LeaveGroupDialog group={dialog.group} onClose={close} />
    default:
      return null
  }
}
