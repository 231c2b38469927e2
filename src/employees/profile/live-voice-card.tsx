import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import { useVoicePreview } from '@/core/device/voice-preview'
import { errorMessage } from '@/core/errors'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { dotted } from '@/core/rules/lists'
import { Button } from '@/ui/button'
import { Select } from '@/ui/forms/select'
import { IconVolume } from '@/ui/icons'
import { InfoNote } from '@/ui/info-note'
import { LoadFailed } from '@/ui/states'
import { useRequest } from '@/ui/use-request'
import { Failure, Hint, isOutOfSight, Section } from '../parts'

export function LiveVoiceCard({ agentId }: { agentId: string }) {
  const t = useTranslate()
  const list = useResource('live-voices', extendedApi.liveVoices)
  const own = useResource(`live-voice:${agentId}`, () => extendedApi.employeeLiveVoice(agentId))
  const player = useVoicePreview(extendedApi.liveVoiceSample)
  const [saved, setSaved] = useState<string | null>(null)
  const { busy, error, run } = useRequest((failure) => t('emp.voice.failed', { error: errorMessage(failure) }))
  const head = { icon: <IconVolume />, title: t('emp.voice.title') }
  const failure = list.error ?? own.error
  if (isOutOfSight(own)) return null
  if (failure)
    return (
      <Section {...head}>
        <LoadFailed
          error={failure}
          onRetry={() => {
            list.reload()
            own.reload()
          }}
        />
      </Section>
    )

  const voices = list.data?.voices ?? []
  const selected = voices.find(({ id }) => id === own.data?.voice?.id)
  const locked = own.data?.locked
  const options = [
    { value: '', label: t('emp.voice.default') },
    ...voices.map(({ id, name, gender }) => ({
      value: id,
      label: dotted(name, gender && t(`emp.voice.${gender}`)),
    })),
  ]
  const listen = (id: string) => ({
    size: 'small' as const,
    busy: player.loading === id,
    onClick: () => (player.playing === id ? player.stop() : player.play(id)),
  })

  async function save(voiceId: string) {
    setSaved(null)
    await extendedApi.setEmployeeLiveVoice(agentId, voiceId || null)
    const name = voices.find(({ id }) => id === voiceId)?.name
    setSaved(name ? t('emp.voice.saved', { name }) : t('emp.voice.savedDefault'))
    await own.reload()
  }

  return (
    <Section {...head}>
      <Hint>{t('emp.voice.hint')}</Hint>
      <div className="kv-grant">
        <Select
          ariaLabel={t('emp.voice.label')}
          inputSize="sm"
          value={selected?.id ?? ''}
          options={options}
          disabled={locked || busy || !list.data || !own.data}
          onValueChange={(id) => run(() => save(id))}
        />
        {selected?.hasSample && (
          <Button {...listen(selected.id)}>
            {t(
              player.loading === selected.id
                ? 'emp.voice.loading'
                : player.playing === selected.id
                  ? 'emp.voice.stop'
                  : 'emp.voice.play',
            )}
          </Button>
        )}
      </div>
      {selected?.description && <Hint>{selected.description}</Hint>}
      {!locked && (
        <div className="kv-staff-line">
          {voices
            .filter((voice) => voice.hasSample && voice !== selected)
            .map(({ id, name, description }) => (
              <Button key={id} variant="ghost" title={description} {...listen(id)}>
                {player.playing === id ? '■' : '▶'} {name}
              </Button>
            ))}
        </div>
      )}
      {locked && <Hint>{t('emp.voice.locked')}</Hint>}
      {own.data?.voiceDisabled && <InfoNote tone="warn">{t('emp.voice.disabled')}</InfoNote>}
      {list.data && voices.length === 0 && <Hint>{t('emp.voice.none')}</Hint>}
      <Failure error={player.error && t('emp.voice.playFailed')} />
      <Failure error={error} />
      {saved && <Hint role="status">{saved}</Hint>}
    </Section>
  )
}
