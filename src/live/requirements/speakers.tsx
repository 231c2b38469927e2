import { useState } from 'react'
import type { MaterialTranscript, RequirementMaterial, SpeakerMap, SpeakerSide } from '@/core/api/live/requirements'
import { formatClockSeconds } from '@/core/format/durations'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { dotted } from '@/core/rules/lists'
import { canLabelSpeakers, MAX_SPEAKER_NAME_CHARS, SPEAKER_SIDES, sameSpeakers } from '@/core/rules/live/requirements'
import { Button } from '@/ui/button'
import { FieldError } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { InfoNote } from '@/ui/info-note'
import { Fold } from '@/ui/page/fold'
import { formatSpeakingTime } from '@/ui/requirement-kit'
import { requirementsApi } from './api'
import { speakerName } from './materials'
import { RadioRow, SideView, WhenLoaded } from './parts'
import type { RequirementPanel } from './use-requirement'

const SHOWN_KEYTERMS = 8

/** By label. A speaker has no side until somebody picks one. */
type Naming = Record<string, { name?: string; side?: SpeakerSide }>

/** `before` is the naming that a correction must differ from. */
export function speakersObjection(naming: Naming, before: Naming | null) {
  const speakers = Object.values(naming)
  if (speakers.some(({ name, side }) => !side || (side !== 'other' && !name?.trim()))) return 'live.req.sp.needName'
  if (!speakers.some(({ side }) => side === 'customer')) return 'live.req.sp.needCustomer'
  return before && sameSpeakers(naming, before) ? 'live.req.sp.unchanged' : null
}

interface PanelProps {
  panel: RequirementPanel
  material: RequirementMaterial
  remap: boolean
  onClose(): void
}

export function SpeakerAssignmentPanel({ panel, material, onClose, ...opened }: PanelProps) {
  const t = useTranslate()
  const { id } = panel.document.requirement
  const transcript = useResource(`transcript:${material.id}`, () => requirementsApi.transcript(id, material.id), {
    // A colleague may have named the speakers first.
    revision: material.status,
  })
  const [wantsRemap, setRemap] = useState(opened.remap)
  const [edits, setEdits] = useState<Naming>({})
  const [objection, setObjection] = useState<ReturnType<typeof speakersObjection>>(null)
  const remap = wantsRemap && canLabelSpeakers(material)
  const editable = remap || material.status === 'awaiting_speakers'
  const loaded: Naming = Object.fromEntries(
    transcript.data?.speakers.map(({ label, name, side }) => [label, { name: name ?? '', side: side ?? undefined }]) ??
      [],
  )
  const naming = { ...loaded, ...(editable && edits) }
  const change = (label: string, patch: Naming[string]) =>
    setEdits({ ...edits, [label]: { ...naming[label], ...patch } })

  async function save() {
    const found = speakersObjection(naming, remap ? loaded : null)
    setObjection(found)
    if (found) return
    const speakers = Object.entries(naming).map(([label, { name = '', side }]) => [label, { name: name.trim(), side }])
    const request = requirementsApi.setSpeakers(id, material.id, Object.fromEntries(speakers) as SpeakerMap)
    if (
      await panel.run(request, () => ({
        text: t(remap ? 'live.req.sp.remapDone' : 'live.req.sp.done'),
        materialId: material.id,
      }))
    )
      onClose()
  }

  /** A correction starts from what is saved, not from names that were refused before. */
  function turnRemap(on: boolean) {
    setRemap(on)
    setEdits({})
    setObjection(null)
  }

  const body = ({ speakers, segments, durationSec, keyterms }: MaterialTranscript) => (
    <>
      {editable && <InfoNote className="kv-req-advice">{t('live.req.sp.hint', { n: speakers.length })}</InfoNote>}
      {remap && <InfoNote tone="warn">{t('live.req.sp.remapHint')}</InfoNote>}
      <p className="kv-hint">
        {dotted(formatSpeakingTime(t, durationSec), t('live.req.sp.private'))}{' '}
        {keyterms.length > 0 && t('live.req.sp.keyterms', { terms: keyterms.slice(0, SHOWN_KEYTERMS).join('、') })}
      </p>
      {speakers.map(({ label, seconds, segments, lines }) => (
        <div key={label} className="kv-req-speaker">
          <p>
            <b>{label}</b> <i>{t('live.req.sp.speaks', { duration: formatSpeakingTime(t, seconds), n: segments })}</i>
          </p>
          <TimedLines lines={lines} />
          {editable ? (
            <div className="kv-actions">
              <Input
                inputSize="sm"
                aria-label={`${label} ${t('live.req.sp.name')}`}
                placeholder={t('live.req.sp.name')}
                maxLength={MAX_SPEAKER_NAME_CHARS}
                value={naming[label]?.name}
                onChange={({ target }) => change(label, { name: target.value })}
              />
              <div role="radiogroup" aria-label={`${label} ${t('live.req.sp.side')}`}>
                {SPEAKER_SIDES.map((side) => (
                  <RadioRow
                    key={side}
                    name={label}
                    label={t(`live.req.sp.side.${side}`)}
                    checked={naming[label]?.side === side}
                    onChange={() => change(label, { side })}
                  />
                ))}
              </div>
            </div>
          ) : (
            <b>{speakerName(t, label, naming[label])}</b>
          )}
        </div>
      ))}
      {objection && <FieldError>{t(objection)}</FieldError>}
      <div className="kv-actions justify-end">
        {remap && (
          <Button disabled={panel.busy} onClick={() => turnRemap(false)}>
            {t('common.cancel')}
          </Button>
        )}
        {editable && (
          <Button variant="primary" busy={panel.busy} onClick={save}>
            {t(remap ? 'live.req.sp.remapGo' : 'live.req.sp.go')}
          </Button>
        )}
        {!editable && canLabelSpeakers(material) && (
          <Button disabled={panel.busy} onClick={() => turnRemap(true)}>
            {t('live.req.material.remapAction')}
          </Button>
        )}
      </div>
      <Fold summary={t('live.req.sp.full', { n: segments.length })}>
        <TimedLines
          scrolls
          lines={segments.map((each) => ({ ...each, who: speakerName(t, each.speaker, naming[each.speaker]) }))}
        />
      </Fold>
    </>
  )

  const title = t(remap ? 'live.req.sp.remapTitle' : editable ? 'live.req.sp.title' : 'live.req.sp.titleDone', {
    title: material.title,
  })
  return (
    <SideView title={title} closeLabel={t('common.close')} onClose={onClose}>
      <WhenLoaded of={transcript}>{body}</WhenLoaded>
    </SideView>
  )
}

function TimedLines({ lines, scrolls }: { lines: { start: number; text: string; who?: string }[]; scrolls?: boolean }) {
  return (
    <ol className="kv-req-lines" tabIndex={scrolls ? 0 : undefined}>
      {lines.map(({ start, text, who }, index) => (
        <li key={index}>
          <time>{formatClockSeconds(start)}</time>
          <p>
            {who && <b>{who} </b>}
            {text}
          </p>
        </li>
      ))}
    </ol>
  )
}
