import type { GroupAdminView } from '@/core/api/chat/groups'
import { extendedApi } from '@/core/api/extended'
import { errorMessage } from '@/core/errors'
import { useResource } from '@/core/resource'
import { findConversation, useConversations } from '@/core/stores/conversations'
import { useFeatureFlag } from '@/core/stores/features'
import { toastFailure } from '@/core/stores/status-toast'

/** Takes a failure's message. Without one, the status line says it. */
export type ReportFailure = (message: string) => void

/** What the person may do with this group; `null` where no rule applies, or none could be loaded. */
export function useGroupAdminView(conversationId: string | null): { view: GroupAdminView | null; reload(): void } {
  const enabled = useFeatureFlag('kovra_group_admin')
  const revision = useConversations(() => {
    const row = findConversation(conversationId)
    return row?.kind === 'group' ? [row.ownerId, row.archivedAt, row.projectStatus].join() : undefined
  })
  const key = enabled && revision ? conversationId : null
  const { data, error, reload } = useResource(key, () => extendedApi.groupAdmin(key ?? ''), { revision })
  return { view: error ? null : data, reload }
}

/** Returns whether the server agreed. */
export async function runGroupAction(action: () => Promise<unknown>, report?: ReportFailure): Promise<boolean> {
  try {
    await action()
  } catch (error) {
    if (report) report(errorMessage(error))
    else toastFailure(error)
    return false
  }
  await useConversations.getState().reload()
  return true
}
