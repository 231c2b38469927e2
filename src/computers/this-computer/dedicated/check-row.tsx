import type { DedicatedStatus } from '@/core/device/computer-helper'
import { translateOr, useTranslate } from '@/core/i18n'
import { Button } from '@/ui/button'
import { IconCheckCircle, IconInfo, IconWarning } from '@/ui/icons'
import type { HelperControls } from '../helper-action'
import { dedicatedAdviceKey, dedicatedCheckKey, type ReadinessRow, remediesOf } from './checks'

const MARKS = { done: IconCheckCircle, advice: IconInfo, open: IconWarning }

interface DedicatedCheckRowProps extends HelperControls {
  dedicated: DedicatedStatus
  row: ReadinessRow
  asAdvice?: boolean
}

export function DedicatedCheckRow({ dedicated, row, asAdvice, bridge, busy, act }: DedicatedCheckRowProps) {
  const t = useTranslate()
  const { checks = {}, display, relaunchNeeded } = dedicated
  const done = checks[row.check] === true
  const state = done ? 'done' : asAdvice ? 'advice' : 'open'
  const Mark = MARKS[state]
  const key =
    (state === 'advice' && dedicatedAdviceKey(dedicated, row.check)) || dedicatedCheckKey(dedicated, row.check)
  // A check that has no wording for this system reads as it does on a Mac.
  const text = translateOr(t, key, translateOr(t, `computer.dedicated.check.${row.check}`, row.check))
  const size = display ? `${display.width}×${display.height}` : '—'
  const { fix, pane } = remediesOf(dedicated, row)
  const mayTry = checks.screen && checks.input && !relaunchNeeded

  return (
    <li className="kv-setup-check" data-state={state}>
      <Mark />
      <p>
        {text}
        {row.check === 'screenFit' && ` ${t('computer.dedicated.screenFitNow', { size })}`}
        <span className="kv-sr">
          {' '}
          {t(done ? 'computer.sharedBase.linuxReady' : 'computer.sharedBase.linuxNotReady')}
        </span>
      </p>
      <div className="kv-actions">
        {!done && fix && bridge[fix.member] && (
          <Button size="small" disabled={busy} onClick={() => act(() => bridge[fix.member]?.())}>
            {t(fix.label)}
          </Button>
        )}
        {row.fix === 'trial' && bridge.dedicatedTrial && (
          <Button size="small" disabled={busy || !mayTry} onClick={() => act(() => bridge.dedicatedTrial?.())}>
            {t(done ? 'computer.dedicated.trialAgain' : 'computer.dedicated.trial')}
          </Button>
        )}
        {!done && pane && bridge.openDedicatedSetting && (
          <Button size="small" disabled={busy} onClick={() => act(() => bridge.openDedicatedSetting?.({ pane }))}>
            {t('computer.dedicated.open')}
          </Button>
        )}
      </div>
    </li>
  )
}
