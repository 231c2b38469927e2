import { useNow } from '@/core/format/use-time'
import { useBaseTranslate } from '@/core/i18n'
import type { Tone } from '@/core/rules/tone'
import { lookUp } from '@/core/rules/values'
import { Badge } from '@/ui/badge'
import { IconRefresh } from '@/ui/icons'
import { useRequest } from '@/ui/use-request'
import { initPush, type PushDiagnostics, pushDiagnostics } from '../push/push'
import { SettingText } from './settings'

const POLL_MS = 1000

const NOT_ASKED = { tone: 'amber', hint: 'push.iosPermWillAsk', pill: 'push.permNotAsked' } as const
const PERMISSION_VIEWS = {
  granted: { tone: 'green', hint: 'push.iosPermGranted', pill: 'push.permAllowed' },
  denied: { tone: 'red', hint: 'push.iosPermDenied', pill: 'push.permBlocked' },
  prompt: NOT_ASKED,
  'prompt-with-rationale': NOT_ASKED,
  unknown: { tone: 'gray', hint: 'push.iosPermUnknown', pill: 'push.permUnknown' },
} as const

const STEP_KEYS = {
  idle: 'push.stepIdle',
  'load-plugin': 'push.stepLoadPlugin',
  'request-permission': 'push.stepRequestPerm',
  register: 'push.stepRegister',
  done: 'push.stepDone',
} as const

export function PushSettings() {
  const t = useBaseTranslate()
  const { busy: running, run } = useRequest()
  const snapshot = pushDiagnostics()
  // Nothing announces a step, so the snapshot is read again with every tick.
  useNow(snapshot.supported, POLL_MS)
  if (!snapshot.supported) return <p className="kv-setting kv-secondary">{t('push.notSupported')}</p>

  const action = (label: string, hint: string, force: boolean) => (
    <button type="button" className="kv-setting" disabled={running} onClick={() => run(() => initPush({ force }))}>
      <SettingText label={label} hint={hint} />
      <IconRefresh />
    </button>
  )
  return (
    <>
      <Findings {...snapshot} />
      {action(t(running ? 'push.working' : 'push.reregister'), t('push.reregisterSub'), false)}
      {action(t('push.resetRetry'), t('push.resetRetrySub'), true)}
    </>
  )
}

function Findings({ prefEnabled, permission, tokenSuffix, lastStep, lastError }: PushDiagnostics) {
  const t = useBaseTranslate()
  const system = lookUp(PERMISSION_VIEWS, permission) ?? PERMISSION_VIEWS.unknown
  return (
    <>
      <Finding
        tone={prefEnabled ? 'green' : 'red'}
        label={t('push.appPref')}
        hint={t(prefEnabled ? 'push.appPrefOnSub' : 'push.appPrefOffSub')}
        pill={t(prefEnabled ? 'push.on' : 'push.off')}
      />
      <Finding tone={system.tone} label={t('push.iosPerm')} hint={t(system.hint)} pill={t(system.pill)} />
      <Finding
        tone={tokenSuffix ? 'green' : 'gray'}
        label={t('push.deviceToken')}
        hint={tokenSuffix ? t('push.deviceTokenOk', { suffix: tokenSuffix }) : t('push.deviceTokenNone')}
      />
      <Finding tone={lastStep === 'done' ? 'green' : 'gray'} label={t('push.lastStep')} hint={t(STEP_KEYS[lastStep])} />
      {lastError && (
        <p role="status" className="kv-setting kv-text-red">
          {t('push.lastError', { err: lastError })}
        </p>
      )}
    </>
  )
}

function Finding({ tone, label, hint, pill }: { tone: Tone; label: string; hint: string; pill?: string }) {
  return (
    <div className="kv-setting">
      <span className={`kv-light kv-tone-${tone} bg-current`} />
      <SettingText label={label} hint={hint} />
      {pill && <Badge tone={tone}>{pill}</Badge>}
    </div>
  )
}
