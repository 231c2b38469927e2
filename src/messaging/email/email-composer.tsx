import { useApp } from '@/core/stores/app'
import { onDemand } from '@/ui/layers/on-demand'

const EmailPanel = onDemand(async () => (await import('./email-panel')).EmailPanel)

/** A shell draws this once. `openComposeNew` and `openComposeReply` of `useApp` bring it up, always empty. */
export function EmailComposer() {
  const compose = useApp((app) => app.composeEmail)
  const closeCompose = useApp((app) => app.closeCompose)
  if (!compose) return null
  const replyToMessageId = compose.mode === 'reply' ? compose.replyToMessageId : null
  return <EmailPanel key={replyToMessageId} replyToMessageId={replyToMessageId} onClose={closeCompose} />
}
