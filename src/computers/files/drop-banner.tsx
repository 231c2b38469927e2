import { useEffect, useState } from 'react'
import { formatByteSize } from '@/core/format/bytes'
import { useTranslate } from '@/core/i18n'
import { sumOf } from '@/core/rules/lists'
import type { Slots } from '@/core/slots'
import { useFileTransfers, useRunningTransfers } from '@/core/stores/file-transfers'
import { Button, IconButton } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { Select } from '@/ui/forms/select'
import { IconClose, IconMonitor } from '@/ui/icons'
import { dropOnComputer, useChatDrops } from './chat-drops'
import { forgetFailure, placesInSight } from './transfer'
import { TransferMeter } from './transfer-meter'
import './drop-banner.css'

/** Offers an employee's work computer for the files that the chat can't take. */
export function ComputerDropBanner(offer: Slots['ComputerDropBanner']) {
  const t = useTranslate()
  const { draftKey, agents, chatMaxBytes, onSettled } = offer
  const [chosenId, setChosenId] = useState<string>()
  const drop = useChatDrops((drops) => drops[draftKey])
  const transfer = useRunningTransfers().find(({ place }) => place === draftKey)
  const failure = useFileTransfers(({ failures }) => failures[draftKey])
  useEffect(() => {
    placesInSight.add(draftKey)
    return () => void placesInSight.delete(draftKey)
  }, [draftKey])
  const busy = drop !== undefined
  const candidates = drop?.candidates ?? offer.candidates
  const waiting = offer.candidates.length - candidates.length
  const agent = agents.find(({ id }) => id === (chosenId ?? drop?.agentId)) ?? agents[0]
  const [first] = candidates
  if (!agent || !first) return null

  function dismiss() {
    forgetFailure(draftKey)
    onSettled(candidates)
  }
  const size = formatByteSize(sumOf(candidates, ({ file }) => file.size))
  const what =
    candidates.length > 1
      ? t('files.drop.many', { n: candidates.length, size })
      : t('files.drop.one', { name: first.file.name, size })
  const headline = candidates.some(({ reason }) => reason === 'too_large')
    ? t('files.drop.tooLarge', { size: formatByteSize(chatMaxBytes) })
    : t('files.drop.otherType')

  return (
    <section className="kv-drop-banner" aria-label={headline}>
      <header>
        <IconMonitor />
        <div>
          <b>{headline}</b>
          <p>{t('files.drop.route', { what })}</p>
        </div>
        {!busy && (
          <IconButton label={t('files.close')} onClick={dismiss}>
            <IconClose />
          </IconButton>
        )}
      </header>
      {transfer?.progress && <TransferMeter title={transfer.fileName} progress={transfer.progress} />}
      {waiting > 0 && <p role="status">{t('files.drop.waiting', { n: waiting })}</p>}
      {failure && <FieldError>{failure}</FieldError>}
      <footer>
        {agents.length > 1 ? (
          <span>
            {t('files.drop.to')}
            <Select
              ariaLabel={t('files.drop.toLabel')}
              inputSize="sm"
              options={agents.map(({ id, name }) => ({ value: id, label: name }))}
              value={agent.id}
              disabled={busy}
              onValueChange={setChosenId}
            />
          </span>
        ) : (
          <span>{t('files.drop.inbox', { name: agent.name })}</span>
        )}
        {!busy && (
          <Button size="small" variant="ghost" onClick={dismiss}>
            {t('files.cancel')}
          </Button>
        )}
        <Button size="small" variant="primary" busy={busy} onClick={() => dropOnComputer(offer, agent, candidates)}>
          {busy ? t('files.drop.busy') : t('files.drop.send', { name: agent.name })}
        </Button>
      </footer>
    </section>
  )
}
