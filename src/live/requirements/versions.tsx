import { useState } from 'react'
import type {
  RequirementChange,
  RequirementDocument,
  RequirementItem,
  RequirementVersion,
} from '@/core/api/live/requirements'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { dotted } from '@/core/rules/lists'
import { diffRequirementVersions, requirementItemText, type VersionDiffEntry } from '@/core/rules/live/requirements'
import { Badge } from '@/ui/badge'
import { Button } from '@/ui/button'
import { Select } from '@/ui/forms/select'
import { requirementBlockLabel, useRequirementTimeFormat } from '@/ui/requirement-kit'
import { EmptyState } from '@/ui/states'
import { requirementsApi } from './api'
import {
  focusOnOpening,
  RequirementLinkButton,
  RequirementSourceChip,
  SideView,
  usePersonNames,
  WhenLoaded,
} from './parts'

interface VersionsProps {
  document: RequirementDocument
  viewed: number | undefined
  onView(version: number): void
  onOpen(requirementId: string): void
}

export function RequirementVersions({ document: { requirement, versions }, viewed, onView, onOpen }: VersionsProps) {
  const [t, time, nameOf] = [useTranslate(), useRequirementTimeFormat(), usePersonNames()]
  return (
    <section aria-label={t('live.req.versions')}>
      <h3 className="kv-label-small">{t('live.req.versions')}</h3>
      {versions.length === 0 && <p className="kv-hint">{t('live.req.noVersions')}</p>}
      {versions.map(({ version: v, originKind, createdBy, createdAt, change }) => (
        <div key={v} className="kv-req-version">
          <button type="button" className="kv-row kv-row-flush" aria-current={v === viewed} onClick={() => onView(v)}>
            <span className="kv-row-main">
              <b>{t('live.req.version', { v })}</b>
              {v === requirement.currentVersion && (
                <Badge compact tone="blue">
                  {t('live.req.current')}
                </Badge>
              )}
              {v === requirement.confirmedVersion && (
                <Badge compact tone="green">
                  {t('live.req.status.confirmed')}
                </Badge>
              )}
              <small className="kv-row-meta">
                {dotted(t(`live.req.origin.${originKind}`), nameOf(createdBy), time(createdAt))}
              </small>
              {change?.summary}
            </span>
          </button>
          <RequirementVersionLinks change={change} ownId={requirement.id} onOpen={onOpen} />
        </div>
      ))}
    </section>
  )
}

function RequirementVersionLinks(props: { change: RequirementChange | null; ownId: string; onOpen(id: string): void }) {
  const t = useTranslate()
  const links = [
    ['live.req.p.openSplit', props.change?.split?.to],
    ['live.req.p.openMerged', props.change?.merge?.into],
  ] as const
  return links.map(
    ([key, other]) =>
      other &&
      other.id !== props.ownId && (
        <RequirementLinkButton key={key} onClick={() => props.onOpen(other.id)}>
          {t(key, { title: other.title })}
        </RequirementLinkButton>
      ),
  )
}

export function ViewedVersionNote({
  version: { version: v, change },
  onBack,
}: {
  version: RequirementVersion
  onBack(): void
}) {
  const [t, nameOf] = [useTranslate(), usePersonNames()]
  return (
    <div ref={focusOnOpening} tabIndex={-1} className="kv-note kv-req-viewing">
      <div role="status">
        <b>{t('live.req.viewing', { v })}</b>
        <p>{change?.summary}</p>
        {change?.resolutions.map(({ id, how, rejected }) => (
          <div key={id}>
            <p>{t(`live.req.p.resolved.${how}`)}</p>
            {rejected.map(({ line, by }, index) => (
              <small key={index} className="kv-row-meta">
                {t('live.req.p.rejected', { line, who: by === null ? t('live.req.materialUnknown') : nameOf(by) })}
              </small>
            ))}
          </div>
        ))}
      </div>
      <Button size="small" onClick={onBack}>
        {t('live.req.backToCurrent')}
      </Button>
    </div>
  )
}

const VERSION_DIFF_TONES = {
  added: 'green',
  removed: 'red',
  changed: 'blue',
  confirmed: 'green',
  disputed: 'amber',
  resolved: 'blue',
} as const

export function RequirementVersionCompare({ document, onClose }: { document: RequirementDocument; onClose(): void }) {
  const [t, time] = [useTranslate(), useRequirementTimeFormat()]
  const { id, currentVersion } = document.requirement
  const [from, setFrom] = useState(Math.max(1, currentVersion - 1))
  const [to, setTo] = useState(currentVersion)
  const pair = useResource(
    `requirement-pair:${id}`,
    async () => {
      const [lower, upper] = [Math.min(from, to), Math.max(from, to)]
      const [earlier, later] = await Promise.all([
        requirementsApi.version(id, lower),
        requirementsApi.version(id, upper),
      ])
      return {
        lower,
        upper,
        entries: diffRequirementVersions(document.versions, lower, upper, earlier.content, later.content),
      }
    },
    { revision: `${from}-${to}` },
  )
  const options = document.versions
    .toSorted((one, other) => one.version - other.version)
    .map(({ version: v, createdAt }) => ({
      value: String(v),
      label: dotted(t('live.req.version', { v }), time(createdAt)),
    }))
  const chooser = (ariaLabel: string, value: number, set: (version: number) => void) => (
    <Select
      ariaLabel={ariaLabel}
      options={options}
      inputSize="sm"
      value={String(value)}
      onValueChange={(chosen) => set(Number(chosen))}
    />
  )

  return (
    <SideView title={t('live.req.p.compare')} closeLabel={t('live.req.backToCurrent')} onClose={onClose}>
      <div className="kv-req-pair">
        {chooser(t('live.req.p.cmpFrom'), from, setFrom)}→{chooser(t('live.req.p.cmpTo'), to, setTo)}
      </div>
      {/* Another pair's result must not stand under a pair that failed. */}
      <WhenLoaded of={pair.error === null ? pair : { ...pair, data: null }}>
        {({ entries, lower, upper }) =>
          entries.length === 0 ? (
            <EmptyState>{t(lower === upper ? 'live.req.p.cmpSame' : 'live.req.p.cmpNone')}</EmptyState>
          ) : (
            <ol>
              {entries.map((entry) => (
                <DiffRow key={entry.id} entry={entry} lower={lower} upper={upper} document={document} />
              ))}
            </ol>
          )
        }
      </WhenLoaded>
    </SideView>
  )
}

function DiffRow(props: { entry: VersionDiffEntry; lower: number; upper: number; document: RequirementDocument }) {
  const t = useTranslate()
  const { entry, lower, upper, document } = props
  const { kind, block, before, after } = entry
  const lineOf = (item: RequirementItem) =>
    requirementItemText(block, item) + (item.owner ? t('live.req.owner', { who: item.owner }) : '')
  const label = (v: number) => <i>{t('live.req.version', { v })}：</i>
  const showsBoth = kind === 'changed' || kind === 'resolved' || kind === 'removed'
  const source = after?.sources.at(-1)
  return (
    <li className="kv-req-item">
      <div>
        <small className="kv-req-kind">
          <Badge compact tone={VERSION_DIFF_TONES[kind]}>
            {t(`live.req.p.cmp.${kind}`)}
          </Badge>
          {requirementBlockLabel(t, block)}
        </small>
        {before && showsBoth && (
          <p>
            {label(lower)}
            {after && lineOf(after) === lineOf(before) ? lineOf(before) : <del>{lineOf(before)}</del>}
          </p>
        )}
        {after && (
          <p>
            {showsBoth && label(upper)}
            {lineOf(after)}
          </p>
        )}
        {source && <RequirementSourceChip source={source} document={document} />}
      </div>
    </li>
  )
}
