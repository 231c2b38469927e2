import type { RequirementFile, RequirementMaterial, SpeakerSide } from '@/core/api/live/requirements'
import { type Translate, useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { dotted } from '@/core/rules/lists'
import { canLabelSpeakers } from '@/core/rules/live/requirements'
import { Button, type ButtonProps, Spinner } from '@/ui/button'
import { IconDocument, IconMic, IconRefresh, IconWarning } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { formatSpeakingTime, materialStatusText, useRequirementTimeFormat } from '@/ui/requirement-kit'
import { EmptyState } from '@/ui/states'
import { requirementsApi } from './api'
import { SideView, usePersonNames, WhenLoaded } from './parts'
import { isBeingRead, type RequirementPanel } from './use-requirement'

export const speakerName = (t: Translate, label: string, { name, side }: { name?: string; side?: SpeakerSide } = {}) =>
  (name?.trim() || label) + (side ? `（${t(`live.req.sp.side.${side}`)}）` : '')

interface ListProps {
  panel: RequirementPanel
  onSpeakers(materialId: string, remap: boolean): void
}

export function RequirementMaterialsList(props: ListProps) {
  const t = useTranslate()
  const { materials } = props.panel.document
  return (
    <section aria-label={t('live.req.materials')}>
      <h3 className="kv-label-small">{t('live.req.materials')}</h3>
      {materials.length === 0 && <p className="kv-hint">{t('live.req.noMaterials')}</p>}
      <ul>
        {materials.map((material) => (
          <MaterialRow key={material.id} {...props} material={material} />
        ))}
      </ul>
    </section>
  )
}

function MaterialRow({ panel, material, onSpeakers }: ListProps & { material: RequirementMaterial }) {
  const [t, time, nameOf] = [useTranslate(), useRequirementTimeFormat(), usePersonNames()]
  const { id, status, audio } = material
  const [failed, awaits] = [status === 'failed', status === 'awaiting_speakers']
  const isMoving = isBeingRead(material)
  const action = (label: string, onClick: () => void, more?: ButtonProps) => (
    <Button size="small" disabled={panel.busy} onClick={onClick} {...more}>
      {label}
    </Button>
  )
  const retry = () => panel.run(requirementsApi.retryMaterial(panel.document.requirement.id, id))

  return (
    <li className="kv-req-material">
      <span className={`kv-tile kv-tone-${failed ? 'red' : awaits ? 'amber' : isMoving ? 'blue' : 'gray'}`}>
        {isMoving ? <Spinner /> : failed ? <IconWarning /> : audio ? <IconMic /> : <IconDocument />}
      </span>
      <div className="kv-row-main">
        <b className="kv-row-title">
          {dotted(material.title, material.providedBy === 'platform' && t('live.req.material.platform'))}
        </b>
        <small className="kv-row-meta" data-failed={failed || undefined} aria-live="polite">
          {dotted(
            materialStatusText(t, material),
            material.extraction.truncated && t('live.req.material.truncated'),
            nameOf(material.addedBy),
            time(material.createdAt),
          )}
        </small>
        {audio && (audio.durationSec !== null || audio.speakerCount !== null) && (
          <small className="kv-row-meta">
            {dotted(
              t('live.req.material.audioMeta', {
                duration: formatSpeakingTime(t, audio.durationSec),
                n: audio.speakerCount ?? '—',
              }),
              audio.speakers?.map((speaker) => speakerName(t, speaker.label, speaker)).join('、'),
            )}
          </small>
        )}
        <div className="kv-actions">
          {awaits &&
            audio?.canTranscript &&
            action(t('live.req.material.speakersAction'), () => onSpeakers(id, false), { variant: 'primary' })}
          {!awaits &&
            audio?.canTranscript &&
            audio.speakerCount !== null &&
            action(t('live.req.material.transcriptAction'), () => onSpeakers(id, false))}
          {canLabelSpeakers(material) && action(t('live.req.material.remapAction'), () => onSpeakers(id, true))}
          {failed && action(t('live.req.material.retry'), retry, { icon: <IconRefresh /> })}
        </div>
      </div>
    </li>
  )
}

export function RequirementFilePicker(props: { panel: RequirementPanel; conversationId: string; onClose(): void }) {
  const [t, time] = [useTranslate(), useRequirementTimeFormat()]
  const { panel, conversationId, onClose } = props
  const list = useResource(`requirement-files:${conversationId}`, () => requirementsApi.files(conversationId))

  function add(file: RequirementFile) {
    const text = t(file.audio ? 'live.req.addMaterial.addedAudio' : 'live.req.addMaterial.added')
    onClose()
    void panel.run(requirementsApi.addMaterial(panel.document.requirement.id, file), ({ id }) => ({
      text,
      materialId: id,
    }))
  }

  function hintOf({ readable, audio, at }: RequirementFile) {
    if (!readable) return t('live.req.addMaterial.unreadable')
    return audio ? t('live.req.addMaterial.audioFile', { time: time(at) }) : time(at)
  }

  return (
    <SideView title={t('live.req.addMaterial.title')} closeLabel={t('common.cancel')} onClose={onClose}>
      <p className="kv-hint">{t('live.req.addMaterial.hint')}</p>
      {list.data?.some(({ audio }) => audio) && <InfoNote tone="warn">{t('live.req.addMaterial.audio')}</InfoNote>}
      <WhenLoaded of={list}>
        {(files) =>
          files.length === 0 ? (
            <EmptyState>{t('live.req.addMaterial.none')}</EmptyState>
          ) : (
            <div className="kv-req-choices">
              {files.map((file) => (
                <button
                  key={`${file.messageId}:${file.attachmentIndex}`}
                  type="button"
                  className="kv-row"
                  disabled={!file.readable || panel.busy}
                  onClick={() => add(file)}
                >
                  <span className="kv-tile kv-tone-gray">{file.audio ? <IconMic /> : <IconDocument />}</span>
                  <span className="kv-row-main">
                    <b className="kv-row-title">{file.name}</b>
                    <small className="kv-row-meta">{hintOf(file)}</small>
                  </span>
                </button>
              ))}
            </div>
          )
        }
      </WhenLoaded>
    </SideView>
  )
}
