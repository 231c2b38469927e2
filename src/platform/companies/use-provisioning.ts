import { useEffect, useEffectEvent, useState } from 'react'
import type { ProvisionRequest, ProvisionResult } from '@/core/api/platform/companies'
import { useResource } from '@/core/resource'
import { PlatformAdminApi } from '../api'
import { useAction } from '../shared/hooks'
import { clearLastRequest, newRequestId, readLastRequest, saveLastRequest } from '../shared/request-ids'
import { OPENING_LAST_SCOPE, OPENING_PENDING_SCOPE } from './provision-receipts'

/** A kept id is looked up before it goes again: it may have opened another company than the one in the form. */
export function useProvisioning(onProvisioned: () => void) {
  const [kept] = useState(() => readLastRequest(OPENING_PENDING_SCOPE))
  const [requestId] = useState(() => kept ?? newRequestId())
  const [resumed, setResumed] = useState(kept !== null)
  const [answer, setAnswer] = useState<ProvisionResult | null>(null)
  const { busy, error, run } = useAction()
  const check = useResource(resumed ? requestId : null, () => PlatformAdminApi.companyProvisionReceipt(requestId))
  const result: ProvisionResult | null = answer ?? check.data

  const confirm = useEffectEvent(() => {
    clearLastRequest(OPENING_PENDING_SCOPE, requestId)
    onProvisioned()
  })
  const isConfirmed = result !== null
  useEffect(() => {
    if (isConfirmed) confirm()
  }, [isConfirmed])

  async function send(request: Omit<ProvisionRequest, 'requestId'>) {
    for (const scope of [OPENING_PENDING_SCOPE, OPENING_LAST_SCOPE]) saveLastRequest(scope, requestId)
    if (await run('open', async () => setAnswer(await PlatformAdminApi.createCompany({ requestId, ...request }))))
      return
    setResumed(true)
    check.reload()
  }

  const notFound = check.code === 'receipt_not_found'
  return {
    requestId,
    resumed,
    result,
    busy: !!busy,
    checking: check.loading,
    notFound,
    error: error ?? (notFound ? null : check.error),
    send,
    lookUp: check.reload,
  }
}
