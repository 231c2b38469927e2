import { refOf, requirementItemKey } from '@/core/rules/platform/decompositions'
import { Button } from '@/ui/button'
import { IconPlus } from '@/ui/icons'
import { PlatformAdminApi } from '../../api'
import { useAnswer } from '../../shared/hooks'
import { SectionCard, StatusLine } from '../../shared/widgets'
import { ItemRow } from '../requirement-parts'
import { OfferSelect } from './offer-select'
import { RoleCard, roleName } from './role-card'
import type { Editor } from './use-decomposition'

export function Roles({ editor }: { editor: Editor }) {
  const { roles, unassigned } = editor
  const templates = useAnswer(PlatformAdminApi.blueprints).data?.blueprints ?? []
  const addRole = () => editor.edit({ roles: [...roles, { name: '', duties: '', rationale: '', items: [] }] })

  return (
    <fieldset data-kept disabled={!!editor.busy} className="kv-console-form">
      {roles.map((role, index) => (
        <RoleCard key={role.id ?? `new-${index}`} editor={editor} role={role} index={index} templates={templates} />
      ))}
      <div className="kv-actions">
        <Button icon={<IconPlus />} onClick={addRole}>
          加一个岗位
        </Button>
        <StatusLine>{roles.length === 0 && '还没有岗位。让模型起草，或者手动加一个。'}</StatusLine>
      </div>
      <SectionCard title="还没有岗位承接的条目" extra={`${unassigned.length} 条`}>
        {unassigned.length === 0 ? (
          <p className="kv-hint">每一条都有岗位承接了。</p>
        ) : (
          <ul>
            {unassigned.map((item) => (
              <ItemRow key={requirementItemKey(item)} id={item.itemId} line={item.line} origin={item.origin}>
                {roles.length > 0 && (
                  <OfferSelect
                    label="分给岗位"
                    placeholder="分给…"
                    items={roles}
                    labelOf={roleName}
                    onPick={(role, index) => editor.editRole(index, { items: [...role.items, refOf(item)] })}
                  />
                )}
              </ItemRow>
            ))}
          </ul>
        )}
      </SectionCard>
    </fieldset>
  )
}
