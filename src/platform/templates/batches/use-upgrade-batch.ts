// A batch is the server's record; this page only asks for its items, one after another. What must never break:
//
// 1. A creation's request id is on the device before it is sent, and stays until its batch has been seen.
// 2. While an id is pending, every creation uses it, so that no second batch comes about.
// 3. A new batch runs only if its target is the one that the operator confirmed.
// 4. Once the panel is closed, no further item is sent.
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { UpgradeBatch } from '@/core/api/platform/rollout'
import { useResource } from '@/core/resource'
import { batchUpgradeCandidates } from '@/core/rules/platform/rollout'
import { PlatformAdminApi } from '../../api'
import { describeError } from '../../shared/error-catalogue'
import { useAction, useAnswer } from '../../shared/hooks'
import { clearLastRequest, newRequestId, readLastRequest, saveLastRequest } from '../../shared/request-ids'

export interface UpgradeBatchProps {
  id: string
  /** None while the template has no active version. */
  target?: number
  batchId?: string
  onBatch(batchId: string): void
  onRan(): void
}

const describeStop = (failure: unknown) => `${describeError(failure)} 请查回本批记录，核对已完成的员工后继续。`

export function useUpgradeBatch({ id, target, batchId, onBatch, onRan }: UpgradeBatchProps) {
  const scope = `blueprint-upgrade:${id}`
  const [pendingId, setPendingId] = useState(() => readLastRequest(scope))
  const [before, setBefore] = useState<string>()
  const [progress, setProgress] = useState<{ copy: UpgradeBatch; agentId?: string } | null>(null)
  const { busy, error, setError, run } = useAction(describeStop)
  const isOpen = useRef(true)
  useEffect(() => {
    isOpen.current = true
    return () => {
      isOpen.current = false
    }
  }, [])

  const employees = useAnswer(PlatformAdminApi.blueprintEmployees, id)
  const list = useAnswer(PlatformAdminApi.upgradeBatches, id, before)
  const shownId = batchId ?? pendingId ?? list.data?.batches[0]?.requestId
  // Nothing is read during a run, so what is read after it is fresh. The run's own copy stands in until then.
  const record = useResource(shownId && !busy ? `platform-batch:${id}:${shownId}` : null, () =>
    PlatformAdminApi.upgradeBatch(id, shownId ?? ''),
  )
  const standIn = (busy || record.loading) && progress?.copy.batch.requestId === shownId ? progress : null
  const candidates = target ? batchUpgradeCandidates(employees.data?.employees ?? [], target) : []

  function seen(requestId: string) {
    clearLastRequest(scope, requestId)
    setPendingId(null)
    onBatch(requestId)
  }
  const onRecord = useEffectEvent((requestId?: string) => requestId === pendingId && seen(requestId))
  useEffect(() => void onRecord(record.data?.batch.requestId), [record.data])

  async function create(): Promise<UpgradeBatch | undefined> {
    if (!target || candidates.length === 0) return
    const requestId = pendingId ?? newRequestId()
    saveLastRequest(scope, requestId)
    setPendingId(requestId)
    const employeeIds = candidates.map((each) => each.id)
    const created = await PlatformAdminApi.createUpgradeBatch(id, requestId, target, employeeIds)
    if (!isOpen.current) return
    seen(requestId)
    const { targetVersion } = created.batch
    if (targetVersion === target) return created
    setError(
      `这个请求号已经建过一批，目标是 v${targetVersion}，不是刚才确认的 v${target}，所以没有升级任何员工。请核对下面的记录。`,
    )
  }

  async function runItems(batch: UpgradeBatch, state: 'pending' | 'failed') {
    const { requestId } = batch.batch
    let copy = batch
    onBatch(requestId)
    for (const { agentId, attempts } of batch.items.filter((item) => item.state === state)) {
      if (!isOpen.current) return
      setProgress({ copy, agentId })
      const { item } = await PlatformAdminApi.runUpgradeBatchItem(id, requestId, agentId, attempts + 1)
      copy = { ...copy, items: copy.items.map((each) => (each.agentId === agentId ? item : each)) }
      setProgress({ copy })
    }
  }

  /** Without a batch to continue, one is created. */
  async function runUpgradeBatch(continued: UpgradeBatch | null, state: 'pending' | 'failed') {
    if (busy) return
    await run('batch', async () => {
      const batch = continued ?? (await create())
      if (batch) await runItems(batch, state)
    })
    if (!isOpen.current) return
    setBefore(undefined)
    list.reload()
    employees.reload()
    onRan()
  }

  return {
    employees,
    candidates,
    list,
    before,
    setBefore,
    record,
    shownId,
    pendingId,
    error,
    running: !!busy,
    shown: record.data ?? standIn?.copy ?? null,
    upgrading: busy ? standIn?.agentId : undefined,
    runUpgradeBatch,
    reloadRecords() {
      list.reload()
      record.reload()
    },
  }
}

export type UpgradeBatchState = ReturnType<typeof useUpgradeBatch>
