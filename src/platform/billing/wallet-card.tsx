import type { CreditPack, CreditWallet } from '@/core/api/platform/billing'
import { beijingDate } from '@/core/rules/billing/beijing-days'
import { lookUp } from '@/core/rules/values'
import { Button } from '@/ui/button'
import { Pill } from '@/ui/console/pill'
import { InfoNote } from '@/ui/info-note'
import { Fold } from '@/ui/page/fold'
import type { Column } from '@/ui/table/data-table'
import type { CompanyTabProps } from '../company/use-company'
import { formatQuantity } from '../shared/labels'
import { RecordTable } from '../shared/records'
import { Figures, SectionCard, StatusLine } from '../shared/widgets'
import { GrantKindLabels, GrantReceiptDisclosure, validityText } from './grant-receipts'

const STATES = { exhausted: ['red', '积分用尽'], low: ['amber', '余额不足 20%'], ok: ['green', '余额充足'] } as const

/** Where the contract needs no credits, having none is neither enough nor too little. */
const standingOf = ({ status, balanceCredits }: CreditWallet) =>
  status === 'ok' && Number(balanceCredits) === 0 ? (['gray', '没有积分'] as const) : STATES[status]

const PACK_COLUMNS: Column<CreditPack>[] = [
  { key: 'kind', head: '类型', cell: (pack) => lookUp(GrantKindLabels, pack.kind) },
  { key: 'credits', head: '发放积分', numeric: true, cell: (pack) => formatQuantity(pack.credits) },
  { key: 'left', head: '剩余积分', numeric: true, cell: (pack) => formatQuantity(pack.remainingCredits) },
  { key: 'days', head: '有效期（北京时间）', phoneLabel: '有效期', numeric: true, cell: validityText },
]

/** A wallet that is loading, one that failed and one without a contract are three different things. */
export function WalletCard({ detail, wallet: { data: wallet, loading }, onAct }: CompanyTabProps) {
  const head = wallet?.enforced ? (
    <>
      <Pill tone={standingOf(wallet)[0]}>{standingOf(wallet)[1]}</Pill>
      <Button size="small" variant="primary" onClick={() => onAct({ action: 'grant' })}>
        发放积分
      </Button>
    </>
  ) : (
    wallet && (
      <Button size="small" onClick={() => onAct({ action: 'terms' })}>
        补写权益
      </Button>
    )
  )
  return (
    <SectionCard title="积分钱包" extra={head}>
      {!wallet && <StatusLine loading={loading}>{loading ? '正在加载钱包…' : '钱包读取失败，请刷新。'}</StatusLine>}
      {wallet?.enforced === false && (
        <InfoNote>
          该企业还没有权益行，钱包未启用：平台模型请求不会被余额拦截，也无法发放积分。先在上面「补写权益」。
        </InfoNote>
      )}
      {wallet?.enforced && (
        <>
          <WalletPanel wallet={wallet} />
          <WalletGrantList packs={wallet.grants} />
        </>
      )}
      <GrantReceiptDisclosure company={detail.company} unit="credits" />
    </SectionCard>
  )
}

function WalletPanel({ wallet }: { wallet: CreditWallet }) {
  return (
    <>
      {wallet.status === 'exhausted' && (
        <InfoNote role="status" tone="alarm">
          积分已用尽，平台模型的新请求已暂停。补充积分后恢复。
        </InfoNote>
      )}
      <Figures
        figures={{
          可用积分: formatQuantity(wallet.balanceCredits),
          本期已发放: formatQuantity(wallet.grantedCredits),
          本期已用: formatQuantity(wallet.usedCredits),
          本期透支: formatQuantity(wallet.overdraftCredits),
          最近到期日: wallet.nextExpiry ?? '—',
        }}
      />
      <p className="kv-hint">
        账期：{wallet.periodStart ?? '—'} 至 {wallet.periodEnd ?? '—'}（北京时间，到期日 0 点失效）
      </p>
    </>
  )
}

function WalletGrantList({ packs }: { packs: CreditPack[] }) {
  if (packs.length === 0) return <p className="kv-hint">本期还没有任何发放记录。</p>
  const today = beijingDate()
  const current = packs.filter(({ validFrom, expiresAt }) => validFrom <= today && today < expiresAt)
  const coming = packs.filter(({ validFrom }) => validFrom > today)
  const past = packs.filter(({ expiresAt }) => expiresAt <= today).reverse()
  const table = (label: string, rows: CreditPack[]) => (
    <RecordTable
      label={label}
      columns={PACK_COLUMNS}
      rows={rows}
      rowKey={(pack) => pack.id}
      empty="目前没有生效中的积分包。"
    />
  )
  return (
    <div>
      <h3 className="kv-label-small">生效中的积分包</h3>
      {table('生效中的积分包', current)}
      {coming.length > 0 && <Fold summary={`即将生效（${coming.length}）`}>{table('即将生效的积分包', coming)}</Fold>}
      {past.length > 0 && <Fold summary={`历史积分包（${past.length}）`}>{table('历史积分包', past)}</Fold>}
    </div>
  )
}
