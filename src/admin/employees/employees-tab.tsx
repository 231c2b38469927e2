import { useState } from 'react'
import { api } from '@/core/api'
import type { AdminEmployeeRow } from '@/core/api/employees/employees'
import { extendedApi } from '@/core/api/extended'
import { formatRelativeTime } from '@/core/format/relative-time'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { Slot } from '@/core/registry'
import { useResource } from '@/core/resource'
import { dotted } from '@/core/rules/lists'
import { useConversations } from '@/core/stores/conversations'
import { useParticipants } from '@/core/stores/participants'
import { useStatusToast } from '@/core/stores/status-toast'
import { PersonAvatar } from '@/ui/avatars/person-avatar'
import { Button } from '@/ui/button'
import { Card, CardHead } from '@/ui/card'
import { FieldError } from '@/ui/forms/form-field'
import { SearchField } from '@/ui/forms/search-field'
import { IconLock, IconUnlock } from '@/ui/icons'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { Toolbar } from '@/ui/page/page-head'
import { FilterChips } from '@/ui/segments'
import { EmptyState } from '@/ui/states'
import { type Column, DataTable } from '@/ui/table/data-table'
import { useRequest } from '@/ui/use-request'
import { EmployeeStateBadge, HostedBadge } from './badges'
import { EmployeeRowDetail } from './employee-detail'
import { blueprintLabel, type StateFilter, visibleRows } from './rows'
import { SeatsCard } from './seats-card'

/** `hires` counts those made in the page's head: each is a reason to load again. */
export function EmployeesTab({ hires }: { hires: number }) {
  const t = useTranslate()
  const [changes, setChanges] = useState(0)
  const revision = hires + changes
  const list = useResource('admin-employees', extendedApi.adminEmployees, {
    refreshOn: ['participants.added', 'participants.roster_changed', 'computers.status', 'board.changed'],
    revision,
  })
  const columns = useColumns()
  const [search, setSearch] = useState('')
  const [filter, setFilter] = useState<StateFilter>('active')
  const [selectedId, setSelectedId] = useState<string | null>(null)
  const [editedId, setEditedId] = useState<string | null>(null)
  const [leaving, setLeaving] = useState<AdminEmployeeRow | null>(null)
  const [toggledId, setToggledId] = useState<string | null>(null)
  const toggle = useRequest()

  const rows = list.data && visibleRows(list.data.rows, filter, search)
  const selected = rows?.find(({ person }) => person.id === selectedId) ?? rows?.[0]
  const edited = useParticipants(({ byId }) => byId[editedId ?? ''])

  async function refresh() {
    await useParticipants.getState().refresh()
    setChanges((count) => count + 1)
  }

  function offboardOrRehire({ person, departedAt }: AdminEmployeeRow) {
    setToggledId(person.id)
    void toggle.run(async () => {
      await (departedAt ? api.rehireAgent : api.offboardAgent)(person.id)
      setLeaving(null)
      await Promise.all([refresh(), useConversations.getState().reload()])
      if (!departedAt) return
      // Among the departed, whoever is back would only vanish.
      setFilter((shown) => (shown === 'departed' ? 'active' : shown))
      setSelectedId(person.id)
      useStatusToast.getState().show(t('adm.rehired', { name: person.name }), 'neutral')
    })
  }

  function askToOffboard(row: AdminEmployeeRow | null) {
    toggle.setError(null)
    setLeaving(row)
  }

  const filters = (
    <Toolbar>
      <FilterChips<StateFilter>
        label={t('adm.col.state')}
        choices={[
          { key: 'all', label: t('adm.statusAll') },
          { key: 'active', label: t('adm.statusActive') },
          { key: 'departed', label: t('adm.statusDeparted') },
        ]}
        value={filter}
        onChange={setFilter}
      />
      <SearchField label={t('adm.search')} value={search} onValueChange={setSearch} />
    </Toolbar>
  )

  return (
    <>
      <SeatsCard revision={revision} />
      <div className="kv-beside kv-admin-staff">
        <Card>
          <CardHead title={t('adm.list')} extra={filters} />
          <DataTable
            label={t('adm.list')}
            columns={columns}
            rows={rows}
            rowKey={({ person }) => person.id}
            empty={t('adm.empty')}
            failure={list}
            currentKey={selected?.person.id}
            onOpen={({ person }) => setSelectedId(person.id)}
          />
        </Card>
        {selected ? (
          <EmployeeRowDetail
            key={selected.person.id}
            row={selected}
            chosen={selected.person.id === selectedId}
            busy={toggle.busy}
            error={toggledId === selected.person.id && !leaving ? toggle.error : null}
            onEdit={() => setEditedId(selected.person.id)}
            onToggle={() => (selected.departedAt ? offboardOrRehire(selected) : askToOffboard(selected))}
          />
        ) : (
          <Card>
            <EmptyState>{t('adm.detailEmpty')}</EmptyState>
          </Card>
        )}
      </div>
      {leaving && (
        <ModalDialog
          title={t('adm.offboard')}
          onClose={() => askToOffboard(null)}
          footer={
            <>
              <Button autoFocus onClick={() => askToOffboard(null)}>
                {t('common.cancel')}
              </Button>
              <Button variant="danger" busy={toggle.busy} onClick={() => offboardOrRehire(leaving)}>
                {t('adm.offboard')}
              </Button>
            </>
          }
        >
          <p>{t('adm.offboardConfirm', { name: leaving.person.name })}</p>
          {toggle.error && <FieldError>{toggle.error}</FieldError>}
        </ModalDialog>
      )}
      {edited && (
        <Slot name="AgentEditorDialog" props={{ agent: edited, onSaved: refresh, onClose: () => setEditedId(null) }} />
      )}
    </>
  )
}

function useColumns(): Column<AdminEmployeeRow>[] {
  const t = useTranslate()
  const locale = useLocaleCode()
  const participants = useParticipants(({ byId }) => byId)
  return [
    {
      key: 'name',
      head: t('adm.col.name'),
      cell: ({ person, departedAt }) => (
        <span className="kv-who" data-departed={departedAt ? '' : undefined}>
          <PersonAvatar person={person} size={34} showStatus={!departedAt} />
          <span>
            <b className="kv-cut block">{person.name}</b>
            <small className="kv-cut">{person.role || '—'}</small>
          </span>
        </span>
      ),
    },
    {
      key: 'department',
      head: t('adm.col.department'),
      wideOnly: true,
      cell({ department, positionName }) {
        const place = dotted(department, positionName)
        return place ? <span className="kv-wrap">{place}</span> : null
      },
    },
    {
      key: 'state',
      head: t('adm.col.state'),
      cell: (row) => (
        <span className="kv-badges">
          <EmployeeStateBadge row={row} />
          <HostedBadge row={row} />
        </span>
      ),
    },
    {
      key: 'blueprint',
      head: t('adm.col.blueprint'),
      wideOnly: true,
      cell: (row) => (
        <span className={row.blueprint ? 'kv-wrap' : 'kv-none'}>{blueprintLabel(row) ?? t('adm.none')}</span>
      ),
    },
    {
      key: 'lock',
      head: t('adm.col.lock'),
      wideOnly: true,
      cell({ person, configLocked }) {
        const locked = configLocked || participants[person.id]?.selfServe
        return (
          <>
            {locked ? <IconLock /> : <IconUnlock />} {t(locked ? 'emp.cfg.locked' : 'emp.cfg.unlocked')}
          </>
        )
      },
    },
    { key: 'billing', head: t('adm.col.billing'), wideOnly: true, cell: (row) => t(`emp.billing.${row.billingOwner}`) },
    {
      key: 'lastRun',
      head: t('adm.col.lastRun'),
      numeric: true,
      wideOnly: true,
      cell: ({ lastRunAt }) => lastRunAt && formatRelativeTime(lastRunAt, Date.now(), t, locale),
    },
  ]
}
