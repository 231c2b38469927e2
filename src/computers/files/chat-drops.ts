// Files on their way from a chat to an employee's computer. They outlive the banner that offered them, which shows
// them again when the person comes back.
import { sendMessageOptimistic } from '@/core/chat/delivery'
import { errorMessage } from '@/core/errors'
import { translate } from '@/core/i18n'
import { dotted } from '@/core/rules/lists'
import { onContextChange, rememberContext } from '@/core/session/session'
import type { Slots } from '@/core/slots'
import { createStore } from '@/core/store'
import { useStatusToast } from '@/core/stores/status-toast'
import { sendFileToComputer } from './send-file'
import { fileTransferCardText, type TransferProgress } from './transfer'

type Offer = Slots['ComputerDropBanner']
type Candidates = Offer['candidates']

interface ChatDrop {
  agentId: string
  candidates: Candidates
  current?: { title: string; progress: TransferProgress }
  /** It has ended with this, and its files are offered again. */
  error?: string
}

/** The latest of each draft. */
export const useChatDrops = createStore<Record<string, ChatDrop | undefined>>(() => ({}))

onContextChange(() => useChatDrops.setState({}, true))

/** The drafts whose banner is in sight. */
export const shownBanners = new Set<string>()

export const forgetChatDrop = (draftKey: string) => useChatDrops.setState({ [draftKey]: undefined })

export async function dropOnComputer(offer: Offer, agent: Offer['agents'][number], candidates: Candidates) {
  const { draftKey, conversationId, onSettled } = offer
  const running = useChatDrops.getState()[draftKey]
  if (running && !running.error) return
  const isSameContext = rememberContext()
  const show = (change: Partial<ChatDrop>) =>
    isSameContext() && useChatDrops.setState({ [draftKey]: { agentId: agent.id, candidates, ...change } })
  show({})
  try {
    const cards = []
    for (const { file } of candidates) {
      const onProgress = (progress: TransferProgress) => show({ current: { title: file.name, progress } })
      const to = { computerId: agent.computerId, agentId: agent.id, conversationId }
      const result = await sendFileToComputer({ ...to, file, plane: 'chat_drop', onProgress })
      cards.push(fileTransferCardText(result, agent.name))
    }
    if (!isSameContext()) return
    void sendMessageOptimistic(conversationId, cards.join('\n\n'))
    forgetChatDrop(draftKey)
    onSettled(candidates)
  } catch (failure) {
    const error = errorMessage(failure) || translate('files.drop.failed')
    show({ error })
    if (isSameContext() && !shownBanners.has(draftKey)) useStatusToast.getState().show(dotted(agent.name, error))
  }
}
