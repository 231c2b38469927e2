import { type ReactNode, useState } from 'react'
import type { RequirementFields, RequirementItem, RequirementPatch, Resolution } from '@/core/api/live/requirements'
import { useTranslate } from '@/core/i18n'
import { REQUIREMENT_BLOCKS, requirementItemText } from '@/core/rules/live/requirements'
import { isOneOf } from '@/core/rules/values'
import { Badge } from '@/ui/badge'
import { Button, type ButtonProps } from '@/ui/button'
import { Checkbox } from '@/ui/forms/toggle'
import { RequirementSourceChip, usePersonNames } from './parts'
import type { RequirementPanel } from './use-requirement'

export type PanelMode = 'read' | 'edit' | 'split'

interface RowProps {
  panel: RequirementPanel
  block: string
  item: RequirementItem
  /** Its place in the flow. */
  number?: number
  mode: PanelMode
  changedHere: boolean
  picked: boolean
  canResolve: boolean
  onPick(): void
  onEdit(purpose: 'change' | 'resolve'): void
  onPatch(patch: RequirementPatch): void
  onResolve(resolution: Resolution): void
}

export function RequirementItemRow(props: RowProps) {
  const [t, nameOf] = [useTranslate(), usePersonNames()]
  const { panel, block, item, number, mode, changedHere, picked, canResolve, onEdit, onPatch, onResolve } = props
  const { id, sources, confirmed, alternatives = [] } = item
  const { document, busy } = panel
  const [expanded, setExpanded] = useState(false)
  const disputed = alternatives.length > 0
  const action = (label: string, onClick: () => void, variant?: ButtonProps['variant']) => (
    <Button size="small" variant={variant} disabled={busy} onClick={onClick}>
      {label}
    </Button>
  )

  const own = (
    <>
      <ItemLine block={block} fields={item} number={number}>
        {disputed && (
          <Badge compact tone="amber">
            {t('live.req.p.disputed')}
          </Badge>
        )}
        {!confirmed && (
          <Badge compact tone="gray">
            {t('live.req.unconfirmed')}
          </Badge>
        )}
        {changedHere && (
          <Badge compact tone="blue">
            {t('live.req.changedHere')}
          </Badge>
        )}
      </ItemLine>
      {sources.slice(expanded ? 0 : -1).map((source, index) => (
        <RequirementSourceChip key={index} source={source} document={document} />
      ))}
      {sources.length > 1 && (
        <button type="button" className="kv-more" aria-expanded={expanded} onClick={() => setExpanded(!expanded)}>
          {expanded ? t('live.req.lessSources') : t('live.req.moreSources', { n: sources.length - 1 })}
        </button>
      )}
    </>
  )

  return (
    <li
      className="kv-req-item"
      data-item={id}
      data-disputed={disputed || undefined}
      data-marked={changedHere || picked || undefined}
    >
      {mode === 'split' && (
        <Checkbox
          ariaLabel={t('live.req.p.pickItem', { line: requirementItemText(block, item) })}
          checked={picked}
          disabled={busy}
          onCheckedChange={props.onPick}
        />
      )}
      <div>
        {disputed ? (
          <Statement
            caption={t('live.req.p.statementOwn')}
            action={canResolve && action(t('live.req.p.useOwn'), () => onResolve({ how: 'main' }))}
          >
            {own}
          </Statement>
        ) : (
          own
        )}
        {alternatives.map(({ fields, by, sources }, index) => (
          <Statement
            key={by}
            caption={t('live.req.p.statementOther', { n: index + 2, who: nameOf(by) })}
            action={canResolve && action(t('live.req.p.useThis'), () => onResolve({ how: 'alternative', index }))}
          >
            <ItemLine block={block} fields={fields} />
            {sources.slice(-1).map((source) => (
              <RequirementSourceChip key="newest" source={source} document={document} />
            ))}
          </Statement>
        ))}
        {disputed && canResolve && (
          <div className="kv-actions">
            {action(t('live.req.p.keepBoth'), () => onResolve({ how: 'both' }))}
            {action(t('live.req.p.writeNew'), () => onEdit('resolve'))}
          </div>
        )}
      </div>
      {mode === 'edit' && (
        <div className="kv-actions">
          {isOneOf(REQUIREMENT_BLOCKS, block) && action(t('live.req.p.change'), () => onEdit('change'), 'ghost')}
          {!confirmed && action(t('live.req.p.confirmItem'), () => onPatch({ confirm: [id] }), 'ghost')}
          <ItemRemoveButton busy={busy} onRemove={() => onPatch({ remove: [id] })} />
        </div>
      )}
    </li>
  )
}

function ItemLine(props: { block: string; fields: RequirementFields; number?: number; children?: ReactNode }) {
  const t = useTranslate()
  const { block, fields, number, children } = props
  return (
    <p>
      {number && <i>{number}. </i>}
      {requirementItemText(block, fields)}
      {block === 'open' && fields.owner && <i>{t('live.req.owner', { who: fields.owner })}</i>}
      {children}
    </p>
  )
}

function Statement({ caption, action, children }: { caption: string; action: ReactNode; children: ReactNode }) {
  return (
    <fieldset className="kv-req-statement" aria-label={caption}>
      <div>
        <b>{caption}</b>
        {children}
      </div>
      {action}
    </fieldset>
  )
}

function ItemRemoveButton({ busy, onRemove }: { busy: boolean; onRemove(): void }) {
  const t = useTranslate()
  const [asking, setAsking] = useState(false)
  // The last button stays the same one, so that it keeps the focus and a double click deletes nothing.
  return (
    <>
      {asking && <small role="alert">{t('live.req.p.removeSure')}</small>}
      {asking && (
        <Button size="small" variant="danger" disabled={busy} onClick={onRemove}>
          {t('live.req.p.removeYes')}
        </Button>
      )}
      <Button size="small" variant="ghost" disabled={busy && !asking} onClick={() => setAsking(!asking)}>
        {t(asking ? 'common.cancel' : 'live.req.p.remove')}
      </Button>
    </>
  )
}
