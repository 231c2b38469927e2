import type { DashboardSetup } from '@/core/api/company/dashboard'
import { useIsMobileLayout } from '@/core/device/window-size'
import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { useCanSelfServeHire, useCompanyRole } from '@/core/stores/company-role'
import { useSelfProvisioned } from '@/core/stores/features'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { Card, CardHead } from '@/ui/card'
import { IconArrowRight, IconCheckCircle, IconMonitor, IconRobot, IconSparkles, IconUserPlus } from '@/ui/icons'
import { type SetupStep, setupStepHint, setupSteps } from './setup'

const SETUP_STEP_VIEW = {
  computer: { Icon: IconMonitor, title: 'setup.step.computer', button: 'setup.step.computerGo' },
  employee: { Icon: IconRobot, title: 'setup.step.employee', button: 'setup.step.employeeGo' },
  invite: { Icon: IconUserPlus, title: 'setup.step.invite', button: 'setup.step.inviteGo' },
} as const

export function SetupChecklist({ setup }: { setup: DashboardSetup }) {
  const t = useTranslate()
  const canHire = useSelfProvisioned()
  const selfServe = useCanSelfServeHire()
  const steps = setupSteps(useCompanyRole(), setup, canHire || selfServe, useIsMobileLayout())

  if (steps[0]?.key === 'wait') {
    return (
      <Card>
        <CardHead icon={<IconSparkles />} title={t('setup.member.title')} />
        <p className="kv-secondary">{t('setup.member.hint')}</p>
      </Card>
    )
  }
  return (
    <Card>
      <CardHead icon={<IconSparkles />} title={t('setup.title')} />
      <p className="kv-secondary -mt-2 mb-2">{t('setup.subtitle')}</p>
      <ol className="kv-flush">
        {steps.map((step, index) => (
          <SetupStepRow
            key={step.key}
            step={step}
            index={index}
            setup={setup}
            canHire={canHire}
            selfServe={selfServe}
          />
        ))}
      </ol>
    </Card>
  )
}

interface SetupStepRowProps {
  step: SetupStep
  index: number
  setup: DashboardSetup
  canHire: boolean
  selfServe: boolean
}

function SetupStepRow({ step, index, setup, canHire, selfServe }: SetupStepRowProps) {
  const t = useTranslate()
  const { key, done, go } = step
  if (key === 'wait') return null
  const { Icon, title, button } = SETUP_STEP_VIEW[key]
  return (
    <li className="kv-row kv-task">
      <span className={`kv-tile kv-tone-${done ? 'green' : 'blue'}`}>{done ? <IconCheckCircle /> : <Icon />}</span>
      <span className="kv-row-main">
        <span className="kv-badges">
          <span className="kv-row-title">{`${index + 1}. ${t(title)}`}</span>
          <Badge tone={done ? 'green' : 'gray'} compact>
            {t(done ? 'setup.done' : 'setup.todo')}
          </Badge>
        </span>
        <span className="kv-hint">{setupStepHint(step, setup, t, canHire, selfServe)}</span>
      </span>
      {!done && go && (
        <span className="kv-actions">
          <Button size="small" onClick={() => useKovraNav.getState().go(go)}>
            {t(button)}
            <IconArrowRight />
          </Button>
        </span>
      )}
    </li>
  )
}
