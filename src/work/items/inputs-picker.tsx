import { useState } from 'react'
import { extendedApi } from '@/core/api/extended'
import type { UploadedInput } from '@/core/api/work/work-items'
import { withMember } from '@/core/collections'
import { formatAssetSize } from '@/core/format/bytes'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { MAX_WORK_ITEM_INPUTS } from '@/core/rules/work/work-items'
import { Button } from '@/ui/button'
import { FieldGroup } from '@/ui/forms/form-field'
import { Checkbox } from '@/ui/forms/toggle'
import { useRequest } from '@/ui/use-request'
import { AddFilesButton, uploadInputs } from './add-files'

/** The files of a new work item: uploads, and those around its message, which start out picked. */
export function useInputs(messageId: string | undefined) {
  const [uploaded, setUploaded] = useState<UploadedInput[]>([])
  const [unpicked, setUnpicked] = useState<ReadonlySet<string>>(new Set())
  const around = useResource(messageId ? `wi-source-files:${messageId}` : null, () =>
    extendedApi.workItemSourceFiles(messageId ?? ''),
  )
  const candidates = around.data?.files ?? []
  const picked = candidates.map(({ ref }) => ref).filter((ref) => !unpicked.has(ref))
  return {
    uploaded,
    setUploaded,
    candidates,
    picked,
    pick: (ref: string, on: boolean) => setUnpicked(withMember(unpicked, ref, !on)),
    uploading: useRequest(),
  }
}

export function WorkItemInputsPicker({ inputs }: { inputs: ReturnType<typeof useInputs> }) {
  const t = useTranslate()
  const { uploaded, setUploaded, candidates, picked, pick, uploading } = inputs
  const counted = uploaded.length + picked.length
  const isFull = counted >= MAX_WORK_ITEM_INPUTS
  const without = (list: UploadedInput[], key: string) => list.filter((each) => each.key !== key)
  const add = (files: File[]) =>
    uploading.run(() =>
      uploadInputs(files, counted, (input) => setUploaded((held) => [...without(held, input.key), input])),
    )
  const nameOf = ({ name, size }: { name: string; size: number }) => (
    <>
      <span className="kv-cut">{name}</span>
      <small className="kv-hint shrink-0">{formatAssetSize(size)}</small>
    </>
  )

  return (
    <FieldGroup label={t('wi.inputsOptional')} hint={t('wi.inputsHint')} error={uploading.error}>
      {candidates.length > 0 && <p className="kv-hint">{t('wi.inputsFromMessage')}</p>}
      {candidates.map((file) => (
        <Checkbox
          key={file.ref}
          label={nameOf(file)}
          checked={picked.includes(file.ref)}
          onCheckedChange={(on) => (on && isFull) || pick(file.ref, on)}
        />
      ))}
      {uploaded.map((file) => (
        <div key={file.key} className="flex items-center gap-2">
          {nameOf(file)}
          <Button
            size="small"
            variant="ghost"
            className="ml-auto"
            onClick={() => setUploaded(without(uploaded, file.key))}
          >
            {t('wi.inputsRemove')}
          </Button>
        </div>
      ))}
      <div>
        <AddFilesButton busy={uploading.busy} disabled={isFull} onFiles={add} />
      </div>
    </FieldGroup>
  )
}
