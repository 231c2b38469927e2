// Files on their way from a chat to an employee's computer. They outlive the banner that offered them, which shows
// them again when the person comes back.
import { sendMessageOptimistic } from '@/core/chat/delivery'
import { translate } from '@/core/i18n'
import { onContextChange, rememberContext } from '@/core/session/session'
import type { Slots } from '@/core/slots'
import { createStore } from '@/core/store'
import { sendFileToComputer } from './send-file'
import { fileTransferCardText } from './transfer'

type Offer = Slots['ComputerDropBanner']
type Candidates = Offer['candidates']

/** Those that run, by the draft that they belong to. */
export const useChatDrops = createStore<Record<string, { agentId: string; candidates: Candidates } | undefined>>(
  () => ({}),
)

onContextChange(() => useChatDrops.setState({}, true))

export async function dropOnComputer(offer: Offer, agent: Offer['agents'][number], candidates: Candidates) {
  const { draftKey, conversationId, onSettled } = offer
  if (useChatDrops.getState()[draftKey]) return
  const isSameContext = rememberContext()
  useChatDrops.setState({ [draftKey]: { agentId: agent.id, candidates } })
  try {
    const cards = []
    for (const { file } of candidates) {
      const to = { computerId: agent.computerId, agentId: agent.id, conversationId }
      const how = { plane: 'chat_drop', place: draftKey, failure: translate('files.drop.failed') } as const
      cards.push(fileTransferCardText(await sendFileToComputer({ ...to, ...how, file }), agent.name))
    }
    if (!isSameContext()) return
    void sendMessageOptimistic(conversationId, cards.join('\n\n'))
    onSettled(candidates)
  } catch {
    // The banner offers the files again, with the reason.
  } finally {
    if (isSameContext()) useChatDrops.setState({ [draftKey]: undefined })
  }
}
