import type { Translate } from '../i18n'
import { dotted } from '../rules/lists'
import { formatAssetSize } from './bytes'
import { formatRelativeTime } from './relative-time'

interface DescribedFile {
  createdBy?: { name: string } | null
  conversation?: { title?: string | null } | null
  createdAt?: string | null
  size?: number | null
}

/** The line under a file's name: who made it, where, when, and how large it is. */
export function assetMetaLine(t: Translate, file: DescribedFile, now: number, locale: string): string {
  const parts = [
    file.createdBy && t('as.meta.createdBy', { name: file.createdBy.name }),
    file.conversation?.title && t('as.meta.inConversation', { title: file.conversation.title }),
    formatRelativeTime(file.createdAt, now, t, locale),
    formatAssetSize(file.size),
  ]
  return dotted(...parts)
}
