import type { ComponentProps } from 'react'
import { useTranslate } from '@/core/i18n'
import { Button } from '@/ui/button'
import { Fold } from '@/ui/page/fold'
import { UpkeepActions } from './runtime-controls'

export function AdvancedComputerActions(props: ComponentProps<typeof UpkeepActions>) {
  const t = useTranslate()
  const { status, bridge, busy, act } = props
  const { localLibrarySha256: sha, rollbackVersion: version } = status

  const fromFile = (what: 'offlineInstall' | 'replaceLibrary', pick: () => ReturnType<typeof bridge.install>) => (
    <div className="kv-setup-line">
      <p>
        <b className="kv-row-title">{t(`computer.${what}`)}</b>
        <span className="kv-hint">{t(`computer.${what}Body`)}</span>
      </p>
      <Button disabled={busy} onClick={() => act(pick)}>
        {t(`computer.${what}Pick`)}
      </Button>
    </div>
  )

  return (
    <Fold summary={t('computer.advanced')} className="kv-setup-rest">
      <div className="kv-setup-stack">
        {sha && <p className="kv-hint">{t('computer.localLibrary', { sha })}</p>}
        <UpkeepActions {...props}>
          {version && (
            <Button disabled={busy} onClick={() => act(() => bridge.rollbackRuntime())}>
              {t('computer.rollback', { version })}
            </Button>
          )}
        </UpkeepActions>
        {!status.running && fromFile('offlineInstall', () => bridge.install())}
        {!status.running && status.installed && fromFile('replaceLibrary', () => bridge.replaceLibrary())}
      </div>
    </Fold>
  )
}
