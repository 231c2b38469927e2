import type { SkillPack } from '@/core/api/platform/templates'
import { isPublishedSkillPath } from '@/core/rules/platform/skill-files'
import { audit } from '../company/audit'
import type { Body } from '../http/body'
import { createOnce } from '../http/once'
import { conflict, invalid } from '../http/refusal'
import { asOperator } from '../http/route'
import { pairId } from '../ids'
import { now } from '../time'

function readFiles(files: Body | null): SkillPack['skillProfile'] {
  const paths = Object.keys(files?.fields ?? {})
  if (!files || paths.length === 0) throw invalid('能力包里至少要有一个文件')
  const refused = paths.find((path) => !isPublishedSkillPath(path))
  if (refused !== undefined) throw invalid(`文件路径不合法：${refused}`)
  return Object.fromEntries(paths.map((path) => [path, files.rawText(path, Infinity)]))
}

export const publishRoute = asOperator('POST /admin/kovra/skill-packs', (call): { pack: SkillPack } => {
  const { body, db } = call
  const pack = {
    id: body.text('id', 128),
    version: body.number('version', 1, Number.MAX_SAFE_INTEGER),
    name: body.text('name', 200),
    description: body.rawText('description'),
    status: body.oneOf('status', ['active', 'draft']),
    skillProfile: readFiles(body.object('skillProfile')),
    createdAt: now(),
  }
  const { id: packId, version, name } = pack
  if (!Number.isInteger(version)) throw invalid('版本号必须是整数')
  const id = pairId(packId, String(version))
  createOnce(call, 'Skill pack', db.skillPacks, () => {
    if (db.skillPacks.get(id)) throw conflict(`这个能力包已经有 v${version}，请换一个版本号`)
    audit(call, { kind: 'skill_pack_published', companyId: null, objectId: packId, detail: { packId, version, name } })
    return db.skillPacks.put({ ...pack, id, packId })
  })
  return { pack }
})
