import type { ReactNode } from 'react'
import type { StoredFile } from '@/core/api/chat/uploads'
import { extendedApi } from '@/core/api/extended'
import type { UploadedInput, WorkFile, WorkItemDetail } from '@/core/api/work/work-items'
import { assetMetaLine } from '@/core/format/asset-line'
import { formatAssetSize } from '@/core/format/bytes'
import { useRelativeTime } from '@/core/format/use-time'
import { useLocaleCode, useTranslate } from '@/core/i18n'
import { openConversation } from '@/core/navigation/openers'
import { fileExtension } from '@/core/rules/files/files'
import { dotted } from '@/core/rules/lists'
import { isOneOf } from '@/core/rules/values'
import { MAX_WORK_ITEM_INPUTS, OPEN_WORK_ITEM_STATUSES, workItemStatusKey } from '@/core/rules/work/work-items'
import { Button } from '@/ui/button'
import { CardHead } from '@/ui/card'
import { FileLink } from '@/ui/file-link'
import { FieldError } from '@/ui/forms/form-field'
import { ignoreLatePresses } from '@/ui/layers/stray-presses'
import { Fold } from '@/ui/page/fold'
import { useRequest } from '@/ui/use-request'
import { AddFilesButton, uploadInputs } from './add-files'

interface FilesProps {
  detail: WorkItemDetail
  onChanged(): void
}

function FileRow({ file, meta, children }: { file: StoredFile; meta: string; children: ReactNode }) {
  return (
    <div className="kv-row kv-row-flush">
      <span className="kv-tile kv-tone-gray">{fileExtension(file.name).slice(0, 4) || 'file'}</span>
      <span className="kv-row-main">
        <FileLink file={file} className="kv-row-title kv-cut" />
        <span className="kv-row-meta kv-cut">{meta}</span>
      </span>
      {children}
    </div>
  )
}

function WorkItemFilesList({ files }: { files: WorkFile[] }) {
  const t = useTranslate()
  const locale = useLocaleCode()
  return files.map((file) => (
    <FileRow key={`${file.id}:${file.createdAt}`} file={file} meta={assetMetaLine(t, file, Date.now(), locale)}>
      {file.conversation.id && (
        <Button
          size="small"
          variant="ghost"
          aria-label={`${t('wi.fileSource')} · ${file.name}`}
          onClick={() => openConversation(file.conversation.id, file.sourceMessageId ?? file.id)}
        >
          {t('wi.fileSource')}
        </Button>
      )}
    </FileRow>
  ))
}

export function WorkItemFilesCard({ detail, onChanged }: FilesProps) {
  const t = useTranslate()
  const { files, item } = detail
  return (
    <section ref={ignoreLatePresses}>
      <CardHead title={t('wi.workFiles')} />
      <h3 className="kv-label-small">{t('wi.latestDelivery')}</h3>
      <WorkItemFilesList files={files.slice(0, 1)} />
      {files.length === 0 && <p className="kv-none">{t('wi.noFiles')}</p>}
      {files.length > 0 && isOneOf(OPEN_WORK_ITEM_STATUSES, item.status) && (
        <p className="kv-hint">
          {t('wi.deliveryNotCompletion')} · {t(workItemStatusKey(item.status))}
        </p>
      )}
      {files.length > 1 && (
        <Fold summary={t('wi.deliveryHistory', { n: files.length - 1 })}>
          <WorkItemFilesList files={files.slice(1)} />
        </Fold>
      )}
      <WorkItemInputsCard detail={detail} onChanged={onChanged} />
    </section>
  )
}

function WorkItemInputsCard({ detail: { item, inputs, sourceFiles }, onChanged }: FilesProps) {
  const t = useTranslate()
  const ago = useRelativeTime()
  const [adding, removing] = [useRequest(), useRequest()]
  const error = adding.error ?? removing.error

  async function add(files: File[]) {
    const uploaded: UploadedInput[] = []
    removing.setError(null)
    await uploadInputs(files, inputs.length, (input) => uploaded.push(input))
    await extendedApi.addWorkItemInputs(item.id, { inputs: uploaded }).then(onChanged)
  }
  async function remove(inputId: string) {
    adding.setError(null)
    await extendedApi.removeWorkItemInput(item.id, inputId).then(onChanged)
  }

  return (
    <>
      <div className="kv-label-small">
        <h3>{t('wi.inputs')}</h3>
        <AddFilesButton
          busy={adding.busy}
          disabled={removing.busy || inputs.length >= MAX_WORK_ITEM_INPUTS}
          onFiles={(files) => adding.run(() => add(files))}
        />
      </div>
      <WorkItemFilesList files={sourceFiles} />
      {inputs.map((input) => (
        <FileRow
          key={input.id}
          file={input}
          meta={dotted(
            input.addedBy && t('wi.inputAddedBy', { name: input.addedBy.name }),
            ago(input.createdAt),
            formatAssetSize(input.size),
          )}
        >
          <Button
            size="small"
            variant="ghost"
            disabled={removing.busy}
            onClick={() => removing.run(() => remove(input.id))}
          >
            {t('wi.inputsRemove')}
          </Button>
        </FileRow>
      ))}
      {inputs.length + sourceFiles.length === 0 && <p className="kv-none">{t('wi.noInputs')}</p>}
      <p className="kv-hint">{t('wi.inputsLaterHint')}</p>
      {error && <FieldError>{error}</FieldError>}
    </>
  )
}
