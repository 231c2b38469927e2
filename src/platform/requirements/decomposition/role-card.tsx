import type { RoleDraft } from '@/core/api/platform/requirements'
import type { BlueprintVersion } from '@/core/api/platform/templates'
import { MAX_ROLE_NAME_CHARS } from '@/core/rules/platform/decompositions'
import { Badge } from '@/ui/badge'
import { Card } from '@/ui/card'
import { AreaField } from '@/ui/console/fields'
import { Input } from '@/ui/forms/input'
import { platformRequirementsApi } from '../../api/requirements'
import { SmallButton } from '../../shared/widgets'
import { BlueprintVersionPicker } from './blueprint-version-picker'
import { RoleItems } from './role-items'
import type { Editor } from './use-decomposition'

export const roleName = ({ name }: RoleDraft, index: number) => name || `岗位 ${index + 1}`

interface RoleCardProps {
  editor: Editor
  role: RoleDraft
  index: number
  templates: BlueprintVersion[]
}

export function RoleCard({ editor, role, index, templates }: RoleCardProps) {
  const saved = editor.stored.roles.find(({ id }) => id === role.id)
  const link = saved?.blueprint
  const others = editor.roles.toSpliced(index, 1)
  const edit = (changes: Partial<RoleDraft>) => editor.editRole(index, changes)

  return (
    <Card aria-label={roleName(role, index)} className="kv-section">
      <div className="kv-role-head">
        <Input
          aria-label="岗位名"
          placeholder="岗位名"
          maxLength={MAX_ROLE_NAME_CHARS}
          value={role.name}
          onChange={({ target }) => edit({ name: target.value })}
        />
        {saved?.origin === 'model' && <Badge tone="purple">模型起草</Badge>}
        {!saved && <Badge tone="gray">未保存</Badge>}
        <SmallButton
          variant="ghost"
          className="ml-auto"
          disabled={index === 0}
          onClick={() => editor.edit({ roles: others.toSpliced(index - 1, 0, role) })}
        >
          上移
        </SmallButton>
        <SmallButton variant="ghost-danger" onClick={() => editor.edit({ roles: others })}>
          删除岗位
        </SmallButton>
      </div>
      <div className="grid gap-3 sm:grid-cols-2">
        <AreaField label="职责" rows={2} value={role.duties} onChange={(duties) => edit({ duties })} />
        <AreaField label="为什么这么分" rows={2} value={role.rationale} onChange={(rationale) => edit({ rationale })} />
      </div>
      <div className="kv-actions kv-role-template">
        <span className="kv-label kv-secondary">模板：</span>
        {saved ? (
          <BlueprintVersionPicker
            templates={templates}
            link={saved.blueprint}
            disabled={editor.locked}
            onChange={(next) =>
              editor.run('link', () => platformRequirementsApi.linkBlueprint(editor.id, saved.id, next))
            }
          />
        ) : (
          <span className="kv-hint">保存后才能关联模板</span>
        )}
        {link && (
          <span className="kv-hint">
            {`${link.name ?? link.id} 第 ${link.version} 版${link.status === 'draft' ? '（草稿）' : ''} · 覆盖由人在下面逐条标，模板本身在模板仓里改`}
          </span>
        )}
      </div>
      <RoleItems editor={editor} role={role} saved={saved} onItems={(items) => edit({ items })} />
    </Card>
  )
}
