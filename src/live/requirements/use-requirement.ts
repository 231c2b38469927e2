// A requirement's document, and the one way in which its panel changes it.
//
// What must never break:
// 1. A change that the server has made is never reported as failed, whatever becomes of the reload after it.
// 2. An older answer never replaces a newer document.
// 3. Nothing is asked for once the panel has closed.
import { useState } from 'react'
import type { RequirementDocument, RequirementMaterial } from '@/core/api/live/requirements'
import { translate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { lookUp } from '@/core/rules/values'
import { errorCode } from '@/core/transport/api-error'
import { usePoll } from '@/core/use-poll'
import { useRequest } from '@/ui/use-request'
import { type RequirementEditResult, requirementsApi } from './api'

export const REQUIREMENT_POLL_MS = 3000

const ERROR_KEYS = {
  version_conflict: 'live.req.p.err.conflict',
  archived: 'live.req.p.err.archived',
  forbidden: 'live.req.p.err.forbidden',
  not_confirmed: 'live.req.d.err.notConfirmed',
  already_delivered: 'live.req.d.err.already',
} as const

export function requirementSaveNotice({ written, version: v }: RequirementEditResult): string {
  if (!written) return translate('live.req.p.noChange')
  return v ? translate('live.req.p.saved', { v }) : translate('live.req.p.savedPlain')
}

interface Notice {
  text: string
  /** The requirement that the change has made. */
  link?: { id: string; title: string }
  /** The text holds only while this one is being read. */
  materialId?: string
}

export const isBeingRead = ({ status }: RequirementMaterial) => status === 'pending' || status === 'transcribing'

export interface RequirementPanel {
  document: RequirementDocument
  busy: boolean
  /** Whether the change was made. */
  run<Result>(change: Promise<Result>, notice?: (result: Result) => string | Notice): Promise<boolean>
}

export function useRequirement(id: string) {
  const detail = useResource(`requirement:${id}`, () => requirementsApi.detail(id))
  const action = useRequest((failure) => translate(lookUp(ERROR_KEYS, errorCode(failure)) ?? 'live.req.err'))
  const [notice, setNotice] = useState<Notice | null>(null)

  const { data, error, loading, reload } = detail
  const isMoving = data?.materials.some(isBeingRead)
  usePoll(Boolean(isMoving || (data && error !== null)), REQUIREMENT_POLL_MS, () => loading || reload())

  const runRequirementAction: RequirementPanel['run'] = (change, noticeOf) => {
    setNotice(null)
    return action.run(async () => {
      // Until the reload is in, the next change would name the version before this one. After a failure too: the answer may
      // have been lost, and the change made all the same.
      const result = await change.finally(reload)
      const said = noticeOf?.(result)
      setNotice(typeof said === 'string' ? { text: said } : (said ?? null))
    })
  }

  return {
    detail,
    notice,
    error: action.error,
    busy: action.busy,
    run: runRequirementAction,
    /** Replaces what was last said by this error, or by nothing. */
    report(error: string | null): void {
      action.setError(error)
      setNotice(null)
    },
  }
}
