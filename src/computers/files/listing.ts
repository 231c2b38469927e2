import type { WorkspaceEntry, WorkspaceListing } from '@/core/api/computers/files'
import { countOrZero, fieldsOf, isString, readList, stringOrNull } from '@/core/rules/values'

function readEntry(value: unknown): WorkspaceEntry | null {
  const { name, relPath, kind, sizeBytes } = fieldsOf(value)
  if (!isString(name) || !isString(relPath)) return null
  return { name, relPath, kind: kind === 'dir' ? 'dir' : 'file', sizeBytes: countOrZero(sizeBytes) }
}

export function readListing(value: unknown, askedFor: string): WorkspaceListing {
  const listing = fieldsOf(value)
  return {
    subpath: stringOrNull(listing.subpath) ?? askedFor,
    entries: readList(listing.entries, readEntry),
    quotaUsedBytes: countOrZero(listing.quotaUsedBytes),
    quotaLimitBytes: countOrZero(listing.quotaLimitBytes),
    diskFreeBytes: countOrZero(listing.diskFreeBytes),
  }
}
