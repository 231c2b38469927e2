// Nothing from a private chat is proposed, or seen by anyone else, before its person has agreed.
import type { ConsentOutcome, KnowledgeConsent } from '@/core/api/knowledge/knowledge-cards'
import { namedParticipant } from '../company/participants'
import { asKeptByDocument } from '../documents/text'
import { conflict, invalid, Refusal } from '../http/refusal'
import { type Call, inCompany } from '../http/route'
import { newestFirst } from '../time'
import { known, mayReview, requireKnowledge, toScope } from './access'
import type { ConsentRecord } from './records'
import { approve, askReviewers, type Draft, MAX_CONTENT_LENGTH, propose, record, successorOf } from './review'

function toConsent(call: Call, consent: ConsentRecord): KnowledgeConsent {
  const { id, title, content, state, lineId } = consent
  return {
    id,
    title,
    content,
    state,
    scope: toScope(call, consent.scope),
    itemStatus: call.db.knowledge.get(consent.itemId)?.status,
    revision: Boolean(lineId),
    titleEditable: !lineId,
    employee: namedParticipant(call, consent.employeeId),
  }
}

const myConsents = ({ db, company, user }: Call) =>
  db.consents.by('company', company.id).filter(({ userId }) => userId === user.id)

function myConsent(call: Call): ConsentRecord {
  const consent = known(
    myConsents(call).find(({ id }) => id === call.param('id')),
    'knowledge_item_not_found',
  )
  requireKnowledge(call)
  return consent
}

function unanswered(call: Call): ConsentRecord {
  const consent = myConsent(call)
  if (consent.state !== 'pending') throw conflict('This was already answered', 'knowledge_item_not_pending')
  return consent
}

function settle({ db, hub }: Call, consent: ConsentRecord, patch: Partial<ConsentRecord>): void {
  db.consents.update(consent, patch)
  hub.emit(
    { companyId: consent.companyId, members: [consent.userId] },
    { type: 'knowledge_consent.updated', itemId: consent.id },
  )
}

/** A field that was sent blank is refused: falling back on the proposed text would publish what the person wiped. */
function agreedDraft({ body, db }: Call, consent: ConsentRecord): Draft {
  const { companyId, employeeId, scope, lineId, userId } = consent
  const title = body.has('title') ? body.text('title', 200) : consent.title
  const content = body.has('content') ? body.rawText('content', MAX_CONTENT_LENGTH) : consent.content
  if (lineId && title !== consent.title) throw invalid('This title cannot be changed', 'consent_title_fixed')
  const earlier = db.knowledge.by('line', lineId ?? '').at(-1)
  const first = {
    companyId,
    content,
    scope,
    proposedBy: employeeId,
    source: { type: 'agent' as const, id: employeeId },
  }
  return { ...(earlier ? successorOf(earlier, content, employeeId) : first), title, consentedBy: userId }
}

function accept(call: Call): ConsentOutcome {
  const consent = unanswered(call)
  const draft = agreedDraft(call, consent)
  const agreed = { title: draft.title, content: draft.content }
  const kept = asKeptByDocument(draft.content)
  const isKnown = call.db.knowledge
    .by('company', consent.companyId)
    .some(({ status, content }) => status === 'published' && content === kept)
  const proposal = isKnown ? null : propose(call, draft, () => {})
  if (!proposal || proposal.deduplicated) {
    settle(call, consent, { ...agreed, state: 'duplicate' })
    return { outcome: 'duplicate', item: { title: draft.title } }
  }

  const { item } = proposal
  settle(call, consent, { ...agreed, state: 'given', itemId: item.id })
  record(call, 'knowledge_item_consented', item)
  const answer: ConsentOutcome = { outcome: 'review', item: { title: item.title } }
  try {
    // `approve` refuses before it changes anything, and the consent stands either way.
    if (mayReview(call, call.member, item.scope) && approve(call, item, false))
      return { ...answer, outcome: 'approved' }
  } catch (error) {
    if (!(error instanceof Refusal && error.code)) throw error
    answer.publishError = { code: error.code }
  }
  askReviewers(call, item)
  return answer
}

export const consentRoutes = [
  inCompany('GET /kovra/knowledge/consents', (call) => {
    requireKnowledge(call)
    const pending = myConsents(call).filter(({ state }) => state === 'pending')
    return { rows: newestFirst(pending, ({ createdAt }) => createdAt).map((consent) => toConsent(call, consent)) }
  }),
  inCompany('GET /kovra/knowledge/consents/:id', (call) => ({ card: toConsent(call, myConsent(call)) })),
  inCompany('POST /kovra/knowledge/consents/:id/accept', accept),
  inCompany('POST /kovra/knowledge/consents/:id/decline', (call) => {
    settle(call, unanswered(call), { state: 'declined', content: '' })
  }),
]
