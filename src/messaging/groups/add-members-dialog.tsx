import { useEffect, useRef, useState } from 'react'
import type { Conversation } from '@/core/chat/conversation'
import { activeParticipants, type Participant } from '@/core/chat/participant'
import { withMember } from '@/core/collections'
import { useBaseTranslate } from '@/core/i18n'
import { useParticipants } from '@/core/stores/participants'
import { useUsableAgentFilter } from '@/core/stores/usable-agents'
import { Button } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { SearchField } from '@/ui/forms/search-field'
import { takeLostFocus } from '@/ui/layers/focus'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { useRequest } from '@/ui/use-request'
import { addMember } from './add-member'
import { MemberLine } from './member-line'
import { roleText } from './member-texts'
import './group-dialogs.css'

const matches = ({ id, name }: Participant, text: string) =>
  !text.trim() || [name, id].some((each) => each.toLowerCase().includes(text.toLowerCase()))

/** `group` is the group as it was on opening: whoever is added here stays among the candidates, as "just added". */
export function AddMembersDialog({ group, onClose }: { group: Conversation; onClose(): void }) {
  const t = useBaseTranslate()
  const isUsable = useUsableAgentFilter()
  const byId = useParticipants((participants) => participants.byId)
  const { error, run } = useRequest()
  const [runningIds, setRunningIds] = useState<ReadonlySet<string>>(new Set())
  const [addedIds, setAddedIds] = useState<string[]>([])
  const [text, setText] = useState('')
  const field = useRef<HTMLInputElement>(null)
  const done = useRef<HTMLButtonElement>(null)

  const candidates = activeParticipants(Object.values(byId)).filter(({ id }) => !group.members.includes(id))
  const added = candidates.filter(({ id }) => addedIds.includes(id))
  const pending = candidates.filter((each) => !added.includes(each) && isUsable(each))
  const shown = pending.filter((each) => matches(each, text))

  async function add(id: string) {
    setRunningIds((ids) => withMember(ids, id, true))
    await run(() => addMember(group.id, id).then(() => setAddedIds((ids) => [...ids, id])))
    setRunningIds((ids) => withMember(ids, id, false))
  }

  // The row that was pressed is gone, and the focus with it.
  useEffect(() => {
    if (addedIds.length > 0) takeLostFocus(field.current, done.current)
  }, [addedIds])

  return (
    <ModalDialog
      title={`${t('convo.addMembersTo')} ${group.title}`}
      subtitle={pending.length ? t('convo.clickToAdd', { count: added.length }) : t('convo.everyoneAlreadyInGroup')}
      width={440}
      onClose={onClose}
      footer={
        <Button ref={done} variant="primary" onClick={onClose}>
          {t('common.done')}
        </Button>
      }
    >
      {pending.length > 0 && (
        <div className="grid grid-cols-1 gap-2">
          <SearchField
            ref={field}
            data-autofocus
            label={t('convo.filterPlaceholder')}
            value={text}
            onValueChange={setText}
          />
          <div className="kv-scroll kv-picks">
            {shown.map((member) => (
              <CandidateRow key={member.id} member={member} running={runningIds.has(member.id)} onAdd={add} />
            ))}
          </div>
          {shown.length === 0 && (
            <p role="status" className="kv-hint wrap-anywhere">
              {t('convo.noMatchQuery', { query: text })}
            </p>
          )}
        </div>
      )}
      {added.length > 0 && <JustAdded members={added} />}
      {error && <FieldError>{error}</FieldError>}
    </ModalDialog>
  )
}

function CandidateRow({ member, running, onAdd }: { member: Participant; running: boolean; onAdd(id: string): void }) {
  const t = useBaseTranslate()
  return (
    <button type="button" className="kv-row" aria-disabled={running} onClick={() => running || onAdd(member.id)}>
      <MemberLine member={member} meta={roleText(member, t)} />
      <small className="kv-text-blue">{t(running ? 'convo.adding' : 'convo.add')}</small>
    </button>
  )
}

function JustAdded({ members }: { members: Participant[] }) {
  const t = useBaseTranslate()
  return (
    <div role="status">
      <h3 className="kv-label-small mt-0">{t('convo.justAdded')}</h3>
      {members.map((member) => (
        <div key={member.id} className="kv-row kv-row-flush min-h-0 py-1">
          <MemberLine member={member} size={24} />
          <small className="kv-text-green">{t('convo.addedCheck')}</small>
        </div>
      ))}
    </div>
  )
}
