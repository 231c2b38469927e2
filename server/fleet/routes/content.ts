import type { ConflictChoices, EmployeeChangePreview } from '@/core/api/platform/employees'
import type { SkillPackMount } from '@/core/api/platform/templates'
import type { Body } from '../../http/body'
import { conflict } from '../../http/refusal'
import { asOperator, type PersonCall } from '../../http/route'
import { employeeAt } from '../named'
import { mountSkillPack, unmountSkillPack } from '../skill-packs'
import {
  alignment,
  confirmChange,
  paramsChange,
  previewChange,
  rebinding,
  type TemplateChange,
  versionChange,
} from '../template-changes'
import { paramsIn } from '../template-content'

function choicesIn(body: Body): ConflictChoices {
  const choices = body.object('conflictChoices')
  return choices
    ? Object.fromEntries(Object.keys(choices.fields).map((path) => [path, choices.oneOf(path, ['keep', 'overwrite'])]))
    : {}
}

const versionIn = (body: Body, name = 'version') => body.number(name, 1, Number.MAX_SAFE_INTEGER)

function previewOrConfirm(
  call: PersonCall,
  change: TemplateChange,
  dryRun = call.query('dryRun') === '1',
): EmployeeChangePreview | undefined {
  const { body } = call
  if (dryRun) return previewChange(call, change, choicesIn(body))
  if (change.unrelated && !body.flag('confirmUnrelated', false))
    throw conflict('目标模板与当前模板没有派生关系，需要先确认。', 'unrelated_blueprint')
  confirmChange(call, change, body.optionalText('previewToken'), choicesIn(body))
}

export const contentRoutes = [
  asOperator('POST /admin/kovra/employees/:id/upgrade', (call) =>
    previewOrConfirm(call, versionChange(call, employeeAt(call), versionIn(call.body), paramsIn(call.body))),
  ),
  asOperator('POST /admin/kovra/employees/:id/rebind', (call) => {
    const { body } = call
    return previewOrConfirm(
      call,
      rebinding(call, employeeAt(call), body.text('blueprintId'), versionIn(body), paramsIn(body)),
    )
  }),
  asOperator('POST /admin/kovra/employees/:id/params', (call) =>
    previewOrConfirm(call, paramsChange(call, employeeAt(call), paramsIn(call.body))),
  ),
  asOperator('POST /admin/kovra/employees/:id/align-self-serve', (call) =>
    previewOrConfirm(call, alignment(call, employeeAt(call)), call.body.flag('dryRun')),
  ),

  asOperator('GET /admin/kovra/employees/:id/skill-packs', (call): { mounts: SkillPackMount[] } => ({
    mounts: call.db.skillPackMounts
      .by('employee', employeeAt(call).id)
      .map(({ id, companyId, employeeId, ...mount }) => mount),
  })),
  asOperator('POST /admin/kovra/employees/:id/skill-packs/mount', (call) => {
    const pack = { packId: call.body.text('packId'), packVersion: versionIn(call.body, 'packVersion') }
    return { filesWritten: mountSkillPack(call, employeeAt(call), { ...pack, sourceKind: 'manual' }) }
  }),
  asOperator('POST /admin/kovra/employees/:id/skill-packs/unmount', (call) =>
    unmountSkillPack(call, employeeAt(call), {
      packId: call.body.text('packId'),
      sourceKind: call.body.oneOf('sourceKind', ['manual', 'connector_binding']),
      sourceRef: call.body.optionalText('sourceRef'),
    }),
  ),
]
