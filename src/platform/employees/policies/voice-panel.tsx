import { useVoicePreview, VOICE_GENDER_LABELS } from '@/core/device/voice-preview'
import { errorMessage } from '@/core/errors'
import { dotted } from '@/core/rules/lists'
import { Button } from '@/ui/button'
import { Select } from '@/ui/forms/select'
import { PlatformAdminApi } from '../../api'
import { useAction, useAnswer } from '../../shared/hooks'
import { bracketed } from '../../shared/labels'
import { ErrorBanner, Outcome } from '../../shared/widgets'
import type { EmployeeOfCompany } from '../parts'

export function EmployeeVoicePanel({ companyId, agentId, name }: EmployeeOfCompany & { name: string }) {
  const registry = useAnswer(PlatformAdminApi.liveVoices)
  const stored = useAnswer(PlatformAdminApi.employeeLiveVoice, companyId, agentId)
  const action = useAction((failure) => errorMessage(failure) || '没有保存')
  const preview = useVoicePreview(PlatformAdminApi.liveVoiceSample)
  const voices = registry.data?.voices ?? []
  const voice = voices.find(({ id }) => id === stored.data?.voiceId)
  const playing = preview.playing === voice?.id

  async function choose(voiceId: string) {
    const chosen = voices.find(({ id }) => id === voiceId)
    const notice = chosen
      ? `${name} 的通话声音改为「${chosen.name}」，下一通电话起生效。`
      : `${name} 改回引擎默认声音。`
    preview.stop()
    const request = () => PlatformAdminApi.setEmployeeLiveVoice(companyId, agentId, voiceId || null)
    await action.run('voice', () => request().then(stored.reload), notice)
  }

  return (
    <section aria-label={`${name} 的通话声音`} className="kv-section">
      <ErrorBanner
        error={registry.error ?? stored.error}
        onRetry={() => {
          registry.reload()
          stored.reload()
        }}
      />
      <div className="kv-actions flex-nowrap">
        <span className="kv-label kv-secondary shrink-0">声音</span>
        <Select
          ariaLabel="通话声音"
          className="min-w-0 max-w-80"
          disabled={!!action.busy || !registry.data || !stored.data}
          options={[
            { value: '', label: '引擎默认声音' },
            ...voices.map((each) => ({
              value: each.id,
              label: dotted(
                each.name + bracketed(each.gender && VOICE_GENDER_LABELS[each.gender]),
                !each.enabled && '已停用',
              ),
            })),
          ]}
          value={voice?.id ?? ''}
          onValueChange={choose}
        />
        {voice?.hasSample && (
          <Button
            variant="ghost"
            disabled={preview.loading === voice.id}
            onClick={() => (playing ? preview.stop() : preview.play(voice.id))}
          >
            {playing ? '停止' : '▶ 试听'}
          </Button>
        )}
      </div>
      {voice && (
        <p className="kv-hint">
          {voice.description}
          {!voice.enabled && ' 这个声音已停用：通话时用引擎默认声音，重新启用后恢复。'}
        </p>
      )}
      {stored.data?.configLocked && <p className="kv-hint">这名员工由平台锁定配置，企业侧只能看、不能改。</p>}
      <Outcome of={{ ...action, error: action.error ?? preview.error }} />
    </section>
  )
}
