// The second step: what the person agrees to, whose models are used, and the code that names the company.
import { useId } from 'react'
import { api } from '@/core/api'
import type { ComputerHelper, ConnectRequest } from '@/core/device/computer-helper'
import { translate, useTranslate } from '@/core/i18n'
import { getActiveCompanyId, getToken } from '@/core/session/session'
import { SERVER_ORIGIN } from '@/core/transport/origin'
import { Button } from '@/ui/button'
import { FieldGroup, FormField } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { submitting } from '@/ui/forms/submitting'
import { Fold } from '@/ui/page/fold'
import type { HelperControls } from './helper-action'
import { Callout } from './parts'
import type { Takeover } from './setup-rules'

export type Connection = Pick<ConnectRequest, 'code' | 'modelSource'>

/** With these the helper acts in the person's name. */
export function sessionCredentials() {
  const [token, companyId] = [getToken(), getActiveCompanyId()]
  return token && companyId ? { token, companyId } : null
}

export async function connectThisComputer(bridge: ComputerHelper, chosen: Connection, adoptExisting: boolean) {
  const session = sessionCredentials()
  let code = chosen.code.trim()
  if (!code && !adoptExisting) {
    if (!session) throw new Error(translate('computer.codeRequired'))
    code = (await api.requestPairingCode()).code
  }
  const serverUrl = SERVER_ORIGIN
  return bridge.connect({ serverUrl, ...session, code, adoptExisting, modelSource: chosen.modelSource })
}

interface ModelSourcePickerProps {
  value: Connection['modelSource']
  onChange(value: Connection['modelSource']): void
}

function ModelSourcePicker({ value, onChange }: ModelSourcePickerProps) {
  const t = useTranslate()
  const group = useId()
  return (
    <FieldGroup label={t('computer.sourceTitle')}>
      <p className="kv-hint">{t('computer.sourceBody')}</p>
      <div className="kv-setup-pair">
        {(['platform', 'byok'] as const).map((source) => (
          <label key={source} className="kv-card kv-option">
            <input type="radio" name={group} checked={source === value} onChange={() => onChange(source)} />
            <span className="kv-row-main">
              <b className="kv-row-title">{t(`computer.source.${source}`)}</b>
              {t(`computer.source.${source}Body`)}
            </span>
          </label>
        ))}
      </div>
    </FieldGroup>
  )
}

interface ConnectBlockProps {
  value: Connection
  signedIn: boolean
  paired: boolean
  onChange(value: Connection): void
  onSubmit(): void
}

export function ConnectBlock({ value, signedIn, paired, onChange, onSubmit }: ConnectBlockProps) {
  const t = useTranslate()
  const codeField = (
    <FormField label={t('computer.code')} hint={t(signedIn ? 'computer.codeHint' : 'computer.codeFromAdmin')}>
      <Input
        className="kv-setup-code"
        value={value.code}
        placeholder={signedIn ? undefined : 'KV-XXXX-XXXX-XXXX'}
        autoComplete="off"
        spellCheck={false}
        onChange={({ target }) => onChange({ ...value, code: target.value })}
      />
    </FormField>
  )
  return (
    <>
      <Callout tone="warn">
        <b>{t('computer.boundaryTitle')}</b>
        <p>{t('computer.boundaryBody')}</p>
      </Callout>
      <ModelSourcePicker value={value.modelSource} onChange={(modelSource) => onChange({ ...value, modelSource })} />
      {(signedIn || !paired) && (
        <form onSubmit={submitting(onSubmit)}>
          {signedIn ? <Fold summary={t('computer.code')}>{codeField}</Fold> : codeField}
        </form>
      )}
    </>
  )
}

export function TakeoverBox({ plan, bridge, busy, act }: HelperControls & { plan: Takeover }) {
  const t = useTranslate()
  const server = plan.replacePairingFor
  const takeOver = () => act(() => bridge.takeOver?.({ replacePairing: server !== null }))
  return (
    <Callout tone="warn">
      <b>{t('computer.takeover.title')}</b>
      <p>{t('computer.takeover.body')}</p>
      <ul>
        {plan.legacyService && <li>{t('computer.takeover.service')}</li>}
        {plan.foreignDaemon && <li>{t('computer.takeover.daemon')}</li>}
        {server && <li>{t('computer.takeover.pairing', { server })}</li>}
      </ul>
      <p>{t('computer.takeover.backup')}</p>
      {bridge.takeOver ? (
        <Button variant="primary" disabled={busy} onClick={takeOver}>
          {t('computer.takeover.action')}
        </Button>
      ) : (
        <p>{t('computer.takeover.needsUpdate')}</p>
      )}
    </Callout>
  )
}
