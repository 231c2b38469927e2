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

onContextChange(() => useGroupDialog.setState({ dialog: null }))

export const openGroupDialog = (dialog: GroupDialog) => useGroupDialog.setState({ dialog })

/** Draws whichever dialog `openGroupDialog` asked for. It stands above both shells, so a resized window keeps it. */
export function GroupDialogs() {
  const { dialog } = useGroupDialog()
  // A request may end after its dialog was closed, and must not close the next one.
  const onClose = () => useGroupDialog.setState((now) => (now.dialog === dialog ? { dialog: null } : now))

  switch (dialog?.kind) {
    case 'create':
      return <CreateGroupDialog initialPickedIds={dialog.pickedIds} onClose={onClose} />
    case 'addToGroup':
      return <AddToGroupDialog participant={dialog.participant} onClose={onClose} />
    case 'addMembers':
      return <AddMembersDialog group={dialog.group} onClose={onClose} />
    case 'leave':
      return <LeaveGroupDialog group={dialog.group} onClose={onClose} />
    default:
      return null
  }
}
