import { useKovraNav } from '@/core/navigation/nav'
import { openConversation } from '@/core/navigation/openers'
import { isRecord, isString, nonEmptyText } from '@/core/rules/values'
import { getUserId, useSession } from '@/core/session/session'
import { useApp } from '@/core/stores/app'
import { openConversationAfterReload } from '@/core/stores/conversations'

interface PushTapData {
  kind: string
  companyId: string | null
  conversationId: string | null
}

function readTap(data: unknown): PushTapData | null {
  if (!isRecord(data)) return null
  return {
    kind: isString(data.kind) ? data.kind : 'message',
    companyId: nonEmptyText(data.companyId),
    conversationId: nonEmptyText(data.conversationId),
  }
}

/** False when nobody is signed in, or the company is not theirs. */
async function enterCompany(wantedId: string | null): Promise<boolean> {
  const { ready, companies, activeCompanyId, setActiveCompany } = useSession.getState()
  const companyId = wantedId ?? activeCompanyId
  const company = companies.find(({ id }) => id === companyId)
  if (!ready || !getUserId() || !company) return false
  if (companyId === activeCompanyId) return true
  if (!(await (await import('../entry/account-switch')).mayLeaveCompany())) return false
  setActiveCompany(company.id)
  // The new company's shell would do this when it starts, and undo the page that is opened next.
  useKovraNav.getState().resetFor(company.id)
  useApp.getState().setView('conversations')
  return true
}

const showTodos = () => useKovraNav.getState().go({ name: 'todo' })

export async function handlePushTap(data: unknown): Promise<void> {
  const tap = readTap(data)
  if ((tap?.kind === 'todo' || tap?.kind === 'web_login_help') && (await enterCompany(tap.companyId))) showTodos()
  if (tap?.kind === 'message' && tap.conversationId && (await enterCompany(tap.companyId))) {
    await openConversationAfterReload(tap.conversationId)
    // A page that lies over the tabs would hide the chat.
    if (useApp.getState().selectedConversationId === tap.conversationId) openConversation(tap.conversationId)
  }
}
