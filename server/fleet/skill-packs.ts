import type { SkillPackMount } from '@/core/api/platform/templates'
import type { App } from '../app'
import { requireWorking } from '../company/participants'
import type { EmployeeRecord } from '../employees/records'
import { skillsOf } from '../employees/work-methods'
import { conflict, found } from '../http/refusal'
import { pairId } from '../ids'
import { recordChange } from './named'
import type { MountRecord } from './records'
import { skillAt, writeSkill } from './template-content'

type MountName = Pick<SkillPackMount, 'packId' | 'sourceKind' | 'sourceRef'>

const mountId = ({ id }: EmployeeRecord, { packId, sourceKind, sourceRef }: MountName) =>
  pairId(id, packId, sourceKind, sourceRef ?? '')

const filesOf = ({ db }: App, { packId, packVersion }: Pick<SkillPackMount, 'packId' | 'packVersion'>) =>
  db.skillPacks.get(pairId(packId, String(packVersion)))

/** A file that the employee has edited stays, as its own. One that another mount also brought becomes that mount's. */
function takeOff(app: App, employee: EmployeeRecord, mount: MountRecord): void {
  const { skills, skillPackMounts } = app.db
  skillPackMounts.remove(mount)
  for (const path of mount.installedPaths) {
    const file = skillAt(app, employee, path)
    if (file?.origin !== 'pack') continue
    const other = skillPackMounts
      .by('employee', employee.id)
      .findLast(({ installedPaths }) => installedPaths.includes(path))
    if (other) skills.update(file, { body: filesOf(app, other)?.skillProfile[path] ?? file.body })
    else if (file.body === filesOf(app, mount)?.skillProfile[path]) skills.remove(file)
    else skills.update(file, { origin: 'own' })
  }
}

/** Gives the number of files written. It never writes over a file that isn't this pack's, and replaces its other version. */
export function mountSkillPack(
  app: App,
  employee: EmployeeRecord,
  wanted: Omit<SkillPackMount, 'installedPaths'>,
): number {
  const { skillPackMounts } = app.db
  const { id: employeeId, companyId } = requireWorking(employee)
  const pack = filesOf(app, wanted)
  if (pack?.status !== 'active') throw conflict('这个能力包版本不存在或还没有生效。', 'skill_pack_unavailable')
  const installedPaths = Object.keys(pack.skillProfile)
  const mounts = skillPackMounts.by('employee', employeeId).filter(({ packId }) => packId === wanted.packId)
  const isOurs = (path: string, body: string) =>
    mounts.some((mount) => filesOf(app, mount)?.skillProfile[path] === body)
  const taken = skillsOf(app, employee).find(({ path, body }) => installedPaths.includes(path) && !isOurs(path, body))
  if (taken) throw conflict(`员工已有同名文件 ${taken.path}，能力包不会覆盖它。`, 'skill_pack_path_taken')

  const id = mountId(employee, wanted)
  const previous = skillPackMounts.get(id)
  if (previous) takeOff(app, employee, previous)
  for (const [path, body] of Object.entries(pack.skillProfile)) writeSkill(app, employee, path, body, 'pack')
  skillPackMounts.put({ ...wanted, id, companyId, employeeId, installedPaths })
  recordChange(app, employee, 'skill_pack_mounted', wanted)
  return installedPaths.length
}

export function unmountSkillPack(app: App, employee: EmployeeRecord, name: MountName): void {
  takeOff(app, employee, found(app.db.skillPackMounts.get(mountId(employee, name)), 'Mount'))
  recordChange(app, employee, 'skill_pack_unmounted', name)
}
