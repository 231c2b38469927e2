import type { ComputerMigration } from '../api/employees/self-serve'
import type { Translate } from '../i18n'
import { formatBytes } from './bytes'

type Progressing = Pick<ComputerMigration, 'status' | 'progress'>

function partsLine(t: Translate, { status, progress }: Progressing): string | null {
  const { partCount: total, partsUploaded, partsDownloaded } = progress
  if (status === 'packing' || (status === 'uploaded' && partsDownloaded === 0)) {
    if (total !== null) return t('cm.progress.uploaded', { done: Math.min(partsUploaded, total), total })
    return partsUploaded > 0 ? t('cm.progress.uploadedSome', { done: partsUploaded }) : null
  }
  const installs = status === 'installing' || status === 'uploaded'
  return installs && total !== null
    ? t('cm.progress.installed', { done: Math.min(partsDownloaded, total), total })
    : null
}

export function migrationProgressLines(t: Translate, migration: Progressing): string[] {
  const { fileCount: files, plainBytes } = migration.progress
  const size = formatBytes(plainBytes)
  const counted =
    files === null ? null : size ? t('cm.progress.counted', { files, size }) : t('cm.progress.countedFiles', { files })
  return [counted, partsLine(t, migration)].filter((line) => line !== null)
}
