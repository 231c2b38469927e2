// Every way of saying how large a file is. They round differently on purpose.
import { isFiniteNumber } from '../rules/values'
import { formatOneDecimal } from './numbers'

const KIB = 1024
export const MIB = 1024 * KIB
export const GIB = 1024 * MIB

const UNITS = ['B', 'KB', 'MB', 'GB', 'TB']

/** Disks and quotas: about three digits in the fitting unit. */
export function formatBytes(bytes: number | null | undefined): string | null {
  if (!isFiniteNumber(bytes) || bytes < 0) return null
  let value = bytes
  let unit = 0
  for (; value >= KIB && unit < UNITS.length - 1; unit++) value /= KIB
  return `${Number(value.toFixed(unit === 0 || value >= 100 ? 0 : 1))} ${UNITS[unit]}`
}

/** Kilobytes at most. */
export const formatFileSize = (bytes: number) => (bytes < KIB ? `${bytes} B` : `${(bytes / KIB).toFixed(1)} KB`)

export const formatWholeKilobytes = (bytes: number) => `${Math.round(bytes / KIB)}KB`

/** E-mail attachments: megabytes at most. */
export const formatBytesShort = (bytes: number) =>
  bytes < MIB ? formatFileSize(bytes) : `${(bytes / MIB).toFixed(1)} MB`

/** The progress of a download. */
export const formatTransferSize = (bytes: number) =>
  bytes < GIB ? formatBytesShort(bytes) : `${(bytes / GIB).toFixed(2)} GB`

/** Files on a work computer. */
export const formatByteSize = (bytes: number) => (bytes < GIB ? formatBytesShort(bytes) : `${bytesToGiB(bytes)} GB`)

/** Install packages: whole kilobytes. */
export const formatArchiveSize = (bytes: number) =>
  bytes >= KIB && bytes < MIB ? `${Math.round(bytes / KIB)} KB` : formatBytesShort(bytes)

/** File rows: never less than 1 KB, and nothing for an unknown size. */
export const formatAssetSize = (bytes: number | null | undefined) =>
  isFiniteNumber(bytes) && bytes > 0 ? formatArchiveSize(Math.max(KIB, bytes)) : null

export const formatWorkspaceFileSize = (bytes: number) =>
  bytes < MIB ? formatArchiveSize(bytes) : `${formatOneDecimal(bytes / MIB)} MB`

/** The bare number, for a text that names the unit itself. */
export const bytesToGiB = (bytes: unknown) => (isFiniteNumber(bytes) ? (bytes / GIB).toFixed(1) : '?')
