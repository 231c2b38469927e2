import type { ConflictDetail, SkillChanges } from '@/core/api/platform/employees'
import { hashOf } from '../ids'

/** Contents by path. */
type Files = ReadonlyMap<string, string>

const linesOf = (text: string | undefined) => (text ? text.replace(/\n$/, '').split('\n') : [])
const sizeOf = (text: string) => ({ bytes: Buffer.byteLength(text), lines: linesOf(text).length })

function linesOnlyIn(text: string | undefined, other: string | undefined): number {
  const known = new Set(linesOf(other))
  return linesOf(text).filter((line) => !known.has(line)).length
}

const conflictAt = (path: string, base?: string, current?: string, incoming?: string): ConflictDetail => ({
  path,
  kind: base === undefined ? 'exists' : current === undefined ? 'deleted' : 'modified',
  action: incoming === undefined ? 'remove' : 'write',
  current: current === undefined ? undefined : { ...sizeOf(current), sha256: hashOf(current) },
  incoming: incoming === undefined ? undefined : sizeOf(incoming),
  lines: { onlyCurrent: linesOnlyIn(current, incoming), onlyIncoming: linesOnlyIn(incoming, current) },
})

/** A three-way comparison of what the template wrote, what the employee has now, and what the target would write. */
export function compareSkills(written: Files, now: Files, target: Files): SkillChanges {
  const changes: SkillChanges = {
    add: [],
    update: [],
    keep: [],
    remove: [],
    conflicts: [],
    modified: [],
    conflictDetails: [],
  }
  for (const path of [...new Set([...written.keys(), ...target.keys()])].sort()) {
    const [base, current, incoming] = [written.get(path), now.get(path), target.get(path)]
    changes[
      base === undefined ? 'add' : incoming === undefined ? 'remove' : incoming === base ? 'keep' : 'update'
    ].push(path)
    if (current === base) continue
    if (current === incoming || (current === undefined && incoming === base)) {
      changes.modified.push(path)
      continue
    }
    changes.conflicts.push(path)
    changes.conflictDetails.push(conflictAt(path, base, current, incoming))
  }
  return changes
}
