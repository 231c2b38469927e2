import type { LlmCallRecord } from '@/core/api/platform/llm-usage'
import {
  type BaseTranslate,
  type Translate,
  translateOr,
  useBaseTranslate,
  useLocaleCode,
  useTranslate,
} from '@/core/i18n'
import { numberOrNull } from '@/core/rules/values'
import { LinkButton } from '@/ui/button'
import { InfoNote } from '@/ui/info-note'
import { Fact, Facts } from '@/ui/page/facts'
import { Fold } from '@/ui/page/fold'
import { Figures } from '../shared/widgets'
import {
  formatCny,
  formatCount,
  formatRate,
  formatTokens,
  hitRateOf,
  isByoaSource,
  totalTokens,
  type Unit,
} from './figures'
import { PurposeName } from './parts'

/** A chip without a value is left out. */
type Chip = [label: string, value: string | false | null | undefined, title?: string]

const CHIP_EXTRAS = ['hopIndex', 'hop', 'toolUses', 'textChars', 'itemsDropped', 'inputTokensBefore']

function workChips({ extras = {}, purpose, outputTokens, latencyMs = 0 }: LlmCallRecord, t: BaseTranslate): Chip[] {
  const [hopIndex, hop, tools, text, dropped, before] = CHIP_EXTRAS.map((key) => numberOrNull(extras[key]))
  const counted = (count: number | null | undefined, prefix = '', suffix = '') =>
    typeof count === 'number' && prefix + formatCount(count) + suffix
  const ratio = purpose === 'compaction' && before && outputTokens ? Math.round(before / outputTokens) : 0
  return [
    [t('adminobs.chipHop'), counted(hopIndex ?? hop, '#')],
    [t('adminobs.chipTools'), counted(tools)],
    [t('adminobs.chipText'), counted(text, '', 'c')],
    [t('adminobs.chipCompress'), ratio >= 1 && `${ratio}×`, t('adminobs.compressTitle')],
    [t('adminobs.chipDropped'), counted(dropped)],
    [t('adminobs.chipLatency'), latencyMs > 0 && `${(latencyMs / 1000).toFixed(1)}s`],
  ]
}

function llmCallFacts(call: LlmCallRecord, t: Translate): Chip[] {
  const { usageStatus: status, billingOwner: owner, usageCategory: category, priceVersion, costCurrency = '' } = call
  const money = (amount?: string) => amount && (costCurrency === 'CNY' ? `¥${amount}` : `${amount} ${costCurrency}`)
  return [
    [t('padm.status'), status && translateOr(t, `padm.status.${status}`, status)],
    [t('padm.via'), call.usageVia === 'gateway' && t('padm.viaGateway')],
    [t('padm.payer'), owner && translateOr(t, `padm.payer.${owner}`, owner), owner],
    [t('padm.category'), category && translateOr(t, `padm.category.${category}`, category), category],
    [t('padm.price'), priceVersion && `${priceVersion} · ${call.priceTier ?? t('padm.unpriced')}`],
    [t('padm.cost'), money(call.providerCost)],
    [t('padm.bill'), money(call.billableCost)],
    [t('padm.credits'), call.billableCredits],
  ]
}

function costNote({ usageVia, usageStatus }: LlmCallRecord, t: Translate): string | undefined {
  if (usageVia === 'gateway') return t('padm.costGateway')
  if (usageStatus === 'unmeasured') return t('padm.costUnmeasured')
}

interface CallDetailProps {
  call: LlmCallRecord
  unit: Unit
  onJumpToRun(runId: string): void
  onJumpToAgent(agentId: string): void
}

export function LlmCallDetail({ call, unit, onJumpToRun, onJumpToAgent }: CallDetailProps) {
  const [t, product, locale] = [useBaseTranslate(), useTranslate(), useLocaleCode()]
  const { source, daemonVersion: version, status, costCny, runId, agentId } = call
  const cost = typeof costCny === 'number' ? formatCny(costCny) : t('adminobs.pendingPrice')
  const extras = Object.entries(call.extras ?? {}).filter(([key]) => !CHIP_EXTRAS.includes(key))
  const cachedShare = hitRateOf([call])
  return (
    <article className="kv-card kv-model-call">
      <header>
        <div>
          <b>
            <PurposeName purpose={call.purpose} />
          </b>{' '}
          <small>· {new Date(call.createdAt).toLocaleString(locale)}</small>
          <small className="block">
            <code>{call.model}</code> · {source}
            {unit === 'cny' && isByoaSource(source) && '·meter'}
            {version && (
              <span title={t('adminobs.daemonVersionTitle', { version })}>
                {' '}
                · {t('adminobs.versionPrefix', { version })}
              </span>
            )}
            {' · '}
            <span className={status === 'ok' ? undefined : 'kv-text-red'}>{status}</span>
          </small>
        </div>
        <b>{costNote(call, product) ?? (unit === 'cny' ? cost : formatTokens(totalTokens(call)))}</b>
      </header>
      <p className="kv-model-facts">
        {[...workChips(call, t), ...llmCallFacts(call, product)].map(
          ([label, value, title]) =>
            value && (
              <span key={label} title={title}>
                <small>{label}</small> {value}
              </span>
            ),
        )}
      </p>
      <Figures
        figures={{
          [t('adminobs.cellInput')]: formatTokens(call.inputTokens),
          [t('adminobs.cellCached')]: (
            <>
              {formatTokens(call.cachedInputTokens)}{' '}
              {cachedShare !== null && <small>{formatRate(cachedShare, 0)}</small>}
            </>
          ),
          [t('adminobs.cellOutput')]: formatTokens(call.outputTokens),
          [t('adminobs.cellReasoning')]: call.reasoningTokens ? formatTokens(call.reasoningTokens) : '—',
        }}
      />
      {call.error && (
        <InfoNote tone="alarm">
          <b>{t('adminobs.errorLabel')}</b>
          {call.error}
        </InfoNote>
      )}
      {extras.length > 0 && (
        <Fold summary={t('adminobs.extrasLabel', { n: extras.length })}>
          <Facts>
            {extras.map(([key, value]) => (
              <Fact key={key} label={key}>
                {typeof value === 'object' ? JSON.stringify(value) : String(value)}
              </Fact>
            ))}
          </Facts>
        </Fold>
      )}
      <footer className="flex gap-4">
        {runId && (
          <LinkButton onClick={() => onJumpToRun(runId)}>
            {t('adminobs.runTrailLabel', { id: `${runId.slice(0, 8)}…` })}
          </LinkButton>
        )}
        {agentId && (
          <LinkButton onClick={() => onJumpToAgent(agentId)}>
            {call.agentName ?? t('adminobs.agentLabel', { name: `${agentId.slice(0, 8)}…` })}
          </LinkButton>
        )}
      </footer>
    </article>
  )
}
