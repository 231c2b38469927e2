// A role's items. Which it holds is edited locally; how far its template covers each is sent at once.
import type { Coverage, DecompositionRole, ItemCoverage, ItemRef, RoleDraft } from '@/core/api/platform/requirements'
import { cutText } from '@/core/format/excerpts'
import { COVERAGES, refOf, requirementItemKey, sameItem, untakenItems } from '@/core/rules/platform/decompositions'
import { Badge } from '@/ui/badge'
import { Select } from '@/ui/forms/select'
import { platformRequirementsApi } from '../../api/requirements'
import { SmallButton } from '../../shared/widgets'
import { CountedHeading, ItemRow } from '../requirement-parts'
import { CoverageLabels } from '../requirement-texts'
import { OfferSelect } from './offer-select'
import type { Editor } from './use-decomposition'

interface RoleItemsProps {
  editor: Editor
  role: RoleDraft
  /** The role as it is stored. Marks are read only from there. */
  saved?: DecompositionRole
  onItems(items: ItemRef[]): void
}

const coverageOptions = (mark?: ItemCoverage): { value: Coverage | ''; label: string }[] => [
  { value: '', label: '未标' },
  ...COVERAGES.map((value) => ({
    value,
    label: CoverageLabels[value] + (mark?.value === value && mark.state === 'review' ? '（待复核）' : ''),
  })),
]

export function RoleItems({ editor, role, saved, onItems }: RoleItemsProps) {
  const { locked } = editor
  const linked = saved?.blueprint ? saved : undefined
  const mark = (item: ItemRef, coverage: Coverage | null, note?: string) =>
    linked &&
    editor.run('mark', () => platformRequirementsApi.mark(editor.id, linked.id, { ...refOf(item), coverage, note }))

  function itemRow(item: ItemRef, place: number) {
    const known = editor.items.find(sameItem(item))
    const stored = saved?.items.find(sameItem(item))
    const coverage = linked && stored?.coverage
    const stale = coverage?.state === 'review' && { ...coverage, label: CoverageLabels[coverage.value] }
    return (
      <ItemRow
        key={requirementItemKey(item)}
        id={item.itemId}
        line={known?.line ?? '（这一条已不在所依据的版本里）'}
        origin={known?.origin}
        remark={
          stale &&
          `标为「${stale.label}」时这一条是：${stale.markedLine}\u3000条目改过了，请按现在的文字重新确认或改标。`
        }
      >
        {stored?.changedSince && <Badge tone="amber">客户新版本里改了</Badge>}
        {stale && (
          <>
            <Badge tone="amber">待复核</Badge>
            <SmallButton
              aria-label={`${item.itemId} 仍然${stale.label}`}
              disabled={locked}
              onClick={() => mark(item, stale.value, stale.note)}
            >
              仍然{stale.label}
            </SmallButton>
          </>
        )}
        {linked && stored && (
          <Select
            ariaLabel="模板覆盖"
            inputSize="sm"
            disabled={locked}
            value={coverage?.value ?? ''}
            options={coverageOptions(coverage)}
            onValueChange={(value) => value !== (coverage?.value ?? '') && mark(item, value || null)}
          />
        )}
        <SmallButton
          variant="ghost"
          aria-label={`从「${role.name}」拿掉 ${item.itemId}`}
          onClick={() => onItems(role.items.toSpliced(place, 1))}
        >
          拿掉
        </SmallButton>
      </ItemRow>
    )
  }

  return (
    <>
      <CountedHeading title="承接的条目" count={role.items.length} />
      {role.items.length > 0 && <ul>{role.items.map(itemRow)}</ul>}
      {linked && linked.goneMarks.length > 0 && (
        <div className="kv-note kv-note-warn">
          <b>条目已不在</b>
          <ul>
            {linked.goneMarks.map(({ coverage: { value, markedLine }, ...item }) => (
              <ItemRow
                key={requirementItemKey(item)}
                id={item.itemId}
                line={
                  <>
                    {`原来标「${CoverageLabels[value]}」${markedLine ? `：${markedLine}` : ''}`}
                    <small>{'\u3000所依据的新版本里已经没有这一条'}</small>
                  </>
                }
              >
                <SmallButton disabled={locked} onClick={() => mark(item, null)}>
                  清除标记
                </SmallButton>
              </ItemRow>
            ))}
          </ul>
        </div>
      )}
      <OfferSelect
        label="给这个岗位加条目"
        placeholder="加一条…"
        items={untakenItems(editor.items, [role])}
        labelOf={({ requirement, itemId, line }) => `${requirement} · ${itemId} ${cutText(line, 50)}`}
        onPick={(item) => onItems([...role.items, refOf(item)])}
      />
    </>
  )
}
