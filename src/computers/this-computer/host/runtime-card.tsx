import { bridgeErrorMessage } from '@/core/device/bridge'
import { IS_LINUX } from '@/core/device/surface'
import { useTranslate } from '@/core/i18n'
import { HOST_RUNTIME_TONES, type HostRuntimeStatus } from '@/core/rules/computers/this-computer'
import { SERVER_ORIGIN } from '@/core/transport/origin'
import { Card } from '@/ui/card'
import { Fact, Facts } from '@/ui/page/facts'
import { BusyText, PauseOrResumeButton, type RuntimeProps, RuntimeUpdateText, UpdateButton } from '../runtime-controls'

interface RuntimeCardProps extends RuntimeProps {
  state: HostRuntimeStatus
  companyName: string | undefined
  canManage: boolean
}

/** Whether the employees here are working, to be read from across the room. */
export function RuntimeCard({ state, companyName, canManage, ...runtime }: RuntimeCardProps) {
  const t = useTranslate()
  const { status } = runtime
  const explanation = {
    error: bridgeErrorMessage(status.error),
    paused: t('computer.pausedBody'),
    starting: t('computer.waiting'),
    updating: <RuntimeUpdateText status={status} />,
    running: t(IS_LINUX ? 'host.closeHintLinux' : 'host.closeHint'),
  }[state]

  return (
    <Card aria-label={t('host.thisComputer')} className="kv-setup-stack">
      <div className="kv-setup-hero">
        <i className={`kv-tone-${HOST_RUNTIME_TONES[state]}`} />
        <h2>
          <span role="status">{t(`host.hero.${state}`)}</span>
        </h2>
        <p>{explanation}</p>
        {canManage && (
          <div className="kv-actions">
            <PauseOrResumeButton {...runtime} />
            <UpdateButton {...runtime} />
            <BusyText busy={runtime.busy} />
          </div>
        )}
      </div>
      <Facts className="kv-setup-rest">
        <Fact label={t(companyName ? 'host.company' : 'host.server')}>
          {companyName ?? (SERVER_ORIGIN || location.origin)}
        </Fact>
        <Fact label={t('host.runtime')}>
          {status.runtimeVersion ? <RuntimeUpdateText status={status} /> : t('host.unknown')}
        </Fact>
      </Facts>
    </Card>
  )
}
