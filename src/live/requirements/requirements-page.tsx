import { useState } from 'react'
import type { Requirement } from '@/core/api/live/requirements'
import { useTranslate } from '@/core/i18n'
import { useKovraNav } from '@/core/navigation/nav'
import { dotted } from '@/core/rules/lists'
import { filterByTitle, MAX_REQUIREMENT_TITLE_CHARS } from '@/core/rules/live/requirements'
import type { Slots } from '@/core/slots'
import { Button } from '@/ui/button'
import { Card } from '@/ui/card'
import { FieldError } from '@/ui/forms/form-field'
import { Input } from '@/ui/forms/input'
import { SearchField } from '@/ui/forms/search-field'
import { submitting } from '@/ui/forms/submitting'
import { Checkbox } from '@/ui/forms/toggle'
import { Hero } from '@/ui/hero'
import { IconList, IconPlus } from '@/ui/icons'
import { RequirementStatusBadge, unsettledCounts, useRequirementTimeFormat, versionLabel } from '@/ui/requirement-kit'
import { type Column, DataTable } from '@/ui/table/data-table'
import { useRequest } from '@/ui/use-request'
import { requirementsApi, useRequirementList } from './api'
import { RequirementDetailPanel } from './detail-panel'
import { requirementTitle, usePersonNames, WhenLoaded } from './parts'

const open = (requirementId: string | null) => useKovraNav.getState().go({ name: 'requirements', requirementId })

export function RequirementsPage({ requirementId: id }: Slots['RequirementsPage']) {
  const t = useTranslate()
  return (
    <div key={id} className="kv-view kv-scroll kv-req-page">
      <Hero>
        <h1>{t('live.req.p.page.title')}</h1>
        <p>{t('live.req.p.page.subtitle')}</p>
      </Hero>
      <Card>
        {id ? <RequirementDetailPanel id={id} onOpen={open} onBack={() => open(null)} /> : <RequirementList />}
      </Card>
    </div>
  )
}

function RequirementList() {
  const [t, time, nameOf] = [useTranslate(), useRequirementTimeFormat(), usePersonNames()]
  const [archived, setArchived] = useState(false)
  const [search, setSearch] = useState('')
  const [creating, setCreating] = useState(false)
  const list = useRequirementList({ archived })

  const name = (each: Requirement) => (
    <span className="kv-req-name">
      <span className="kv-tile kv-tone-gray">
        <IconList />
      </span>
      <span>
        <b>{requirementTitle(each)}</b>
        <small>{dotted(t('live.req.p.items', { n: each.counts.total }), unsettledCounts(t, each))}</small>
        <small className="kv-req-narrow">
          {dotted(
            versionLabel(t, each.currentVersion),
            each.ownerId && t('live.req.p.ownerIs', { who: nameOf(each.ownerId) }),
            time(each.updatedAt),
          )}
        </small>
      </span>
    </span>
  )
  const columns: Column<Requirement>[] = [
    { key: 'title', head: t('live.req.p.col.title'), cell: name },
    { key: 'status', head: t('live.req.p.col.status'), cell: (each) => <RequirementStatusBadge requirement={each} /> },
    {
      key: 'version',
      head: t('live.req.p.col.version'),
      wideOnly: true,
      cell: ({ currentVersion: v }) => (v ? versionLabel(t, v) : null),
    },
    {
      key: 'owner',
      head: t('live.req.p.col.owner'),
      wideOnly: true,
      cell: ({ ownerId }) => ownerId && nameOf(ownerId),
    },
    { key: 'updated', head: t('live.req.p.col.updated'), wideOnly: true, cell: ({ updatedAt }) => time(updatedAt) },
  ]

  return (
    <>
      <div className="kv-actions kv-req-tools">
        <SearchField label={t('live.req.search')} value={search} onValueChange={setSearch} />
        <Checkbox label={t('live.req.p.page.showArchived')} checked={archived} onCheckedChange={setArchived} />
        {!creating && (
          <Button variant="primary" className="ml-auto" icon={<IconPlus />} onClick={() => setCreating(true)}>
            {t('live.req.p.page.new')}
          </Button>
        )}
      </div>
      {creating && <CreateForm onCancel={() => setCreating(false)} />}
      <WhenLoaded of={list}>
        {(all) => (
          <DataTable
            label={t('live.req.p.page.title')}
            columns={columns}
            rows={filterByTitle(all, search)}
            rowKey={({ id }) => id}
            empty={t(
              all.length > 0 ? 'live.req.noMatch' : archived ? 'live.req.p.page.noArchived' : 'live.req.emptyList',
            )}
            onOpen={({ id }) => open(id)}
          />
        )}
      </WhenLoaded>
    </>
  )
}

function CreateForm({ onCancel }: { onCancel(): void }) {
  const t = useTranslate()
  const [title, setTitle] = useState('')
  const { busy, error, run } = useRequest(() => t('live.req.err'))
  const create = () =>
    run(
      () => requirementsApi.create(title.trim()),
      ({ id }) => open(id),
    )

  return (
    <form className="kv-note kv-req-create" onSubmit={submitting(create)}>
      <div className="kv-actions">
        <Input
          autoFocus
          inputSize="sm"
          aria-label={t('live.req.p.page.newTitle')}
          placeholder={t('live.req.p.page.newTitle')}
          maxLength={MAX_REQUIREMENT_TITLE_CHARS}
          value={title}
          onChange={({ target }) => setTitle(target.value)}
        />
        <Button disabled={busy} onClick={onCancel}>
          {t('common.cancel')}
        </Button>
        <Button type="submit" variant="primary" busy={busy} disabled={!title.trim()}>
          {t('live.req.p.page.create')}
        </Button>
      </div>
      {error && <FieldError>{error}</FieldError>}
    </form>
  )
}
