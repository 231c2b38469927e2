import type { ReactNode } from 'react'
import type { CompanyAlert, NamedAlert, OfflineComputer } from '@/core/api/platform/companies'
import { Button } from '@/ui/button'
import { cssVars } from '@/ui/css-vars'
import { Fold } from '@/ui/page/fold'
import { linkTo, navigateConsole } from '../routing/navigation'
import { companyRoute } from '../routing/route'

const LIGHTS = { red: 'var(--kv-alert)', amber: 'var(--waiting)', blue: 'var(--kv-primary)' }

function OfflineComputerList({ companyId, devices }: { companyId: string; devices: OfflineComputer[] }) {
  return (
    <Fold summary={`查看 ${devices.length} 台电脑`}>
      {devices.map(({ id, name, employees }) => (
        <p key={id} className="kv-hint">
          <a className="kv-link" {...linkTo(companyRoute(companyId, 'computers', id))}>
            {name}
          </a>{' '}
          · {employees} 名员工
        </p>
      ))}
    </Fold>
  )
}

/** `children` is what handles the alert, unless it covers several computers. */
export function AlertRow({
  alert,
  children,
}: {
  alert: CompanyAlert & { companyId: string; companyName?: string }
  children: ReactNode
}) {
  const { severity, companyId, companyName, title, body, devices } = alert
  return (
    <div className="kv-row" data-severity={severity}>
      <i className="kv-light" style={cssVars({ p: LIGHTS[severity] })} />
      <span className="kv-row-main">
        {companyName && <small>{companyName}</small>}
        <b>{title}</b>
        <span className="kv-row-meta">{body}</span>
      </span>
      {devices ? <OfflineComputerList companyId={companyId} devices={devices} /> : children}
    </div>
  )
}

function CompanyIssueAction({ alert: { companyId, tab, objectId, action, actionLabel } }: { alert: NamedAlert }) {
  const route = companyRoute(companyId, tab, objectId)
  if (!action)
    return (
      <a className="kv-btn kv-btn-small" {...linkTo(route)}>
        {actionLabel} ›
      </a>
    )
  return (
    <Button size="small" onClick={() => navigateConsole(route, { panel: action })}>
      {actionLabel} ›
    </Button>
  )
}

export function CompanyIssueList({ alerts, empty }: { alerts: NamedAlert[]; empty: string }) {
  if (alerts.length === 0) return <p className="kv-hint">{empty}</p>
  return (
    <div className="kv-flush">
      {alerts.map((alert, index) => (
        <AlertRow key={index} alert={alert}>
          <CompanyIssueAction alert={alert} />
        </AlertRow>
      ))}
    </div>
  )
}
