import { api } from '@/core/api'
import { useBaseTranslate, useTranslate } from '@/core/i18n'
import { openWhenAnswered } from '@/core/navigation/place'
import { useApp } from '@/core/stores/app'
import { useConversation } from '@/core/stores/conversations'
import { toastFailure } from '@/core/stores/status-toast'
import { IconButton } from '@/ui/button'
import { IconCluster } from '@/ui/icons'
import { useRequest } from '@/ui/use-request'

/** Starts a convene, or joins the one that runs, and turns to its page. */
export function ConveneButton({ conversationId }: { conversationId: string }) {
  const [t, base] = [useTranslate(), useBaseTranslate()]
  const topic = useConversation(conversationId)?.title || base('convene.sessionTitleFallback')
  const { busy, run } = useRequest()
  const show = () => useApp.getState().setView('convene')
  const start = () => openWhenAnswered(() => api.startConvene(conversationId, topic), show).catch(toastFailure)
  return (
    <IconButton label={t('shell.convene.name')} busy={busy} onClick={() => run(start)}>
      <IconCluster />
    </IconButton>
  )
}
