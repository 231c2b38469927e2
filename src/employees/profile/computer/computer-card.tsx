import { useEffect, useRef, useState } from 'react'
import type { ComputerRef } from '@/core/api/computers/computers'
import { extendedApi } from '@/core/api/extended'
import { useIsMobileLayout } from '@/core/device/window-size'
import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { useResource } from '@/core/resource'
import { adminTabPage } from '@/core/rules/company/admin-tabs'
import { computerChangeBlockKey, isNoOtherComputerBlock } from '@/core/rules/computers/computer-choices'
import { hasMigrationInfo, isMigrationActive, shouldShowMigration } from '@/core/rules/employees/migration'
import { computerNameOrKind, isComputerOn, useComputers } from '@/core/stores/computers'
import { OnlineBadge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { useCurrentComputerMigration, useMigrationActions } from '@/ui/computer-migration'
import { IconMonitor, IconPlus } from '@/ui/icons'
import { choiceName } from '../../editor/computer-picker'
import { Hint, Section } from '../../parts'
import { ComputerChangeDialog } from './computer-change-dialog'
import { MigrationStatusBlock } from './migration-status'

interface ComputerCardProps {
  agentId: string
  agentName: string
  computerId?: string | null
  adminComputer?: ComputerRef | null
  canManage: boolean
  onMoved(text: string): void
}

export function ComputerCard({ agentId, agentName, computerId, adminComputer, canManage, onMoved }: ComputerCardProps) {
  const t = useTranslate()
  const list = useResource(
    canManage ? `self-serve-computers:${agentId}` : null,
    () => extendedApi.selfServeComputers(agentId),
    { refreshOn: ['computers.status', 'participants.status'] },
  )
  const stored = useComputers(({ byId }) => byId[computerId ?? ''])
  const migration = useCurrentComputerMigration(agentId, hasMigrationInfo(list.data))
  const actions = useMigrationActions(migration)
  const [changing, setChanging] = useState(false)
  const runtimePage = adminTabPage('runtime', useIsMobileLayout())
  const { view } = migration
  const { computers = [], agent } = list.data ?? {}
  const current = computers.find((each) => each.current)
  const known = adminComputer ?? stored
  const name = current ? choiceName(current) : known ? computerNameOrKind(known) : t('emp.computer.none')
  const target = computers.find(({ id }) => id === view?.targetComputerId)
  const targetName = target ? choiceName(target) : (view?.targetComputerId ?? '')
  const active = isMigrationActive(view)

  // What the list says of the employee changes as a migration starts, and however it ends.
  const wasActive = useRef(false)
  useEffect(() => {
    if (wasActive.current === active) return
    wasActive.current = active
    list.reload()
    if (view?.status === 'completed') onMoved(t('cm.done', { name: targetName }))
  })

  function moved(text: string) {
    list.reload()
    // An earlier move, cancelled, would go on claiming that the employee stayed where it was.
    migration.reload()
    onMoved(text)
  }

  const reason = agent?.blockedReason
  const migrating = reason === 'computer_migration_in_progress'
  const block = !migrating && computerChangeBlockKey(reason)
  const moving = active ? t('emp.computer.block.moving', { name: targetName }) : undefined
  return (
    <Section
      icon={<IconMonitor />}
      title={t('emp.computer.title')}
      extra={<OnlineBadge online={current?.online ?? (known && isComputerOn(known.status))} />}
    >
      <div className="kv-staff-line min-h-7 justify-between">
        <b className="kv-row-title">{name}</b>
        {(agent?.movable || (active && migrating)) && (
          <Button size="small" disabled={active} title={moving} onClick={() => setChanging(true)}>
            {t('emp.computer.change')}
          </Button>
        )}
      </div>
      {moving && <Hint role="status">{moving}</Hint>}
      {view && shouldShowMigration(view, Date.now()) && (
        <div className="kv-method">
          <MigrationStatusBlock compact view={view} targetName={targetName} actions={actions} />
        </div>
      )}
      {migration.error && <Hint>{t('cm.loadFailed', { error: migration.error })}</Hint>}
      {block && <Hint>{t(block, { n: agent?.runsInProgress ?? 0, name: targetName })}</Hint>}
      {isNoOtherComputerBlock(reason) && runtimePage && (
        <Button size="small" variant="ghost" icon={<IconPlus />} onClick={() => useKovraNav.getState().go(runtimePage)}>
          {t('emp.computer.addComputer')}
        </Button>
      )}
      {changing && (
        <ComputerChangeDialog
          agentId={agentId}
          agentName={agentName}
          currentName={name}
          list={list}
          onStarted={migration.set}
          onClose={() => setChanging(false)}
          onMoved={moved}
        >
          {view && <MigrationStatusBlock view={view} targetName={targetName} actions={actions} />}
        </ComputerChangeDialog>
      )}
    </Section>
  )
}
