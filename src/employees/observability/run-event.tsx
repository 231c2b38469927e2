// An event's data comes from an engine and may be anything: each part shows what it can read of it.
import { Fragment, type ReactNode } from 'react'
import type { AgentRunEvent } from '@/core/api/employees/observability'
import { type BaseKey, useBaseTranslate } from '@/core/i18n'
import { dotted } from '@/core/rules/lists'
import {
  fieldsOf,
  isFiniteNumber,
  isString,
  listOf,
  lookUp,
  stringOrEmpty,
  type UnknownRecord,
} from '@/core/rules/values'
import { Badge } from '@/ui/badge'
import { Fold } from '@/ui/page/fold'
import { Hint, ScrollWell } from '../parts'
import { formatClockTime, formatTraceDuration, payloadJson, relativeAgeText } from './figures'

const LEVEL_TONES = { debug: 'gray', info: 'blue', warn: 'amber', error: 'red' } as const

type MetaKey = Exclude<Extract<BaseKey, `obs.meta${string}`>, 'obs.metaUpdatedAt'>
type DetailProps = { data: UnknownRecord }

const isPresent = (value: unknown) => value !== undefined && value !== null && value !== ''

export function RunMetaGrid({ items }: { items: Partial<Record<MetaKey, unknown>> }) {
  const t = useBaseTranslate()
  return (
    <dl className="kv-run-meta">
      {Object.entries(items).map(
        ([key, value]) =>
          isPresent(value) && (
            <div key={key}>
              <dt>{t(key as MetaKey)}</dt>
              <dd>{String(value)}</dd>
            </div>
          ),
      )}
    </dl>
  )
}

function PayloadBlock({ label, value, empty }: { label: string; value: unknown; empty?: string }) {
  const t = useBaseTranslate()
  const { text, length, truncated } = isString(value) ? { text: value } : fieldsOf(value)
  const shown = isString(text) ? text : isPresent(value) && payloadJson(value)
  const size =
    isString(text) &&
    isFiniteNumber(length) &&
    dotted(t('obs.payloadChars', { n: length }), truncated === true && t('obs.payloadTruncated'))
  return (
    <div>
      <Hint>{dotted(label, size)}</Hint>
      <ScrollWell label={label} className="kv-payload">
        {shown || empty || t('obs.payloadEmpty')}
      </ScrollWell>
    </div>
  )
}

/** Parts of a payload have no ids, and never change their order. */
const inOrder = (values: unknown, draw: (fields: UnknownRecord, position: number, value: unknown) => ReactNode) =>
  listOf(values).map((value, index) => <Fragment key={index}>{draw(fieldsOf(value), index + 1, value)}</Fragment>)

function ModelInputView({ input }: { input: unknown }) {
  const t = useBaseTranslate()
  if (!Array.isArray(input)) return <PayloadBlock label={t('obs.labelInput')} value={input} />
  if (input.length === 0) return null

  function drawPart({ type, text, detail, imageUrl }: UnknownRecord, position: number, part: unknown) {
    if (type === 'input_image' && !isPresent(text))
      return (
        <p className="kv-obs-mono">
          {t('obs.imageAuto', {
            detail: stringOrEmpty(detail) || t('obs.imageAutoDefault'),
            url: stringOrEmpty(imageUrl),
          })}
        </p>
      )
    return <PayloadBlock label={stringOrEmpty(type) || `part ${position}`} value={text ?? part} />
  }

  return (
    <>
      <Hint>{t('obs.labelInputMessages')}</Hint>
      {inOrder(input, ({ role, type, callId, output, content }, position) => (
        <>
          <p className="kv-obs-mono">
            #{position}{' '}
            {Object.entries({ role, type, call: callId })
              .flatMap(([name, value]) => (isPresent(value) ? `${name}=${value}` : []))
              .join(' ')}
          </p>
          {isPresent(output) && <PayloadBlock label={t('obs.labelFunctionOutput')} value={output} />}
          {inOrder(content, drawPart)}
          {isPresent(content) && listOf(content).length === 0 && (
            <PayloadBlock label={t('obs.labelContent')} value={content} />
          )}
        </>
      ))}
    </>
  )
}

function ModelRequestDetail({ data }: DetailProps) {
  const t = useBaseTranslate()
  return (
    <>
      <RunMetaGrid
        items={{
          'obs.metaModel': data.model,
          'obs.metaHop': data.hop,
          'obs.metaPrevious': data.previousResponseId,
          'obs.metaMaxTokens': fieldsOf(data.request).maxOutputTokens,
        }}
      />
      <PayloadBlock label={t('obs.labelInstructions')} value={data.instructions} />
      <ModelInputView input={data.input} />
    </>
  )
}

function ModelResponseDetail({ data }: DetailProps) {
  const t = useBaseTranslate()
  const usage = fieldsOf(data.usage)
  return (
    <>
      <RunMetaGrid
        items={{
          'obs.metaModel': data.model,
          'obs.metaHop': data.hop,
          'obs.metaResponse': data.responseId,
          'obs.metaStatus': data.status,
          'obs.metaInputTokens': usage.input_tokens,
          'obs.metaOutputTokens': usage.output_tokens,
        }}
      />
      <PayloadBlock label={t('obs.labelOutputText')} value={data.outputText} empty={t('obs.noAssistantText')} />
      {listOf(data.toolCalls).length > 0 && <Hint>{t('obs.labelToolCalls')}</Hint>}
      {inOrder(data.toolCalls, (call) => (
        <>
          <p className="kv-obs-mono">
            {dotted(stringOrEmpty(call.name) || t('obs.toolDefault'), stringOrEmpty(call.callId))}
          </p>
          <PayloadBlock label={t('obs.labelArguments')} value={call.arguments ?? call.rawArguments} />
        </>
      ))}
      {isPresent(data.output) && <PayloadBlock label={t('obs.labelResponseOutputItems')} value={data.output} />}
    </>
  )
}

function ToolCallDetail({ data }: DetailProps) {
  const t = useBaseTranslate()
  const blocks = [
    ['obs.labelArguments', data.args],
    ['obs.labelOutput', data.output],
    ['obs.labelError', data.error],
  ] as const
  return (
    <>
      <RunMetaGrid
        items={{
          'obs.metaHop': data.hop,
          'obs.metaCall': data.callId,
          'obs.metaDuration': isFiniteNumber(data.durationMs) ? formatTraceDuration(data.durationMs) : null,
          'obs.metaOk': data.ok,
        }}
      />
      {blocks.map(([label, value]) => isPresent(value) && <PayloadBlock key={label} label={t(label)} value={value} />)}
    </>
  )
}

export function RunEventRow({ event: { createdAt, level, kind, title, ...event } }: { event: AgentRunEvent }) {
  const t = useBaseTranslate()
  const data = fieldsOf(event.data)
  const Detail = kind.startsWith('tool.')
    ? ToolCallDetail
    : lookUp({ 'model.request': ModelRequestDetail, 'model.response': ModelResponseDetail }, kind)
  return (
    <li className="kv-run-event" data-level={level}>
      <time className="kv-obs-mono">{formatClockTime(createdAt)}</time>
      <div className="kv-staff-stack">
        <p className="kv-staff-line">
          <Badge tone={LEVEL_TONES[level] ?? 'gray'} compact>
            {level}
          </Badge>
          <span className="kv-obs-mono">{kind}</span>
          <span className="kv-hint ml-auto">{relativeAgeText(t, createdAt)}</span>
        </p>
        <b className="kv-row-title">{title}</b>
        {Object.keys(data).length > 0 && (
          <>
            {Detail && <Detail data={data} />}
            <Fold summary={t('obs.labelRawData')}>
              <ScrollWell label={t('obs.labelRawData')} className="kv-payload">
                {payloadJson(data)}
              </ScrollWell>
            </Fold>
          </>
        )}
      </div>
    </li>
  )
}
