import type { PhoneCredits } from '@/core/api/channels/phone'
import { useKovraNav } from '@/core/navigation/nav'
import { formatCreditsLabel, formatPhoneDuration } from '@/core/rules/phone/amounts'
import { creditsTooLowForCall } from '@/core/rules/phone/setup'
import { LinkButton } from '@/ui/button'
import { StatTile } from '@/ui/card'
import { IconClock, IconCoins, IconPhone } from '@/ui/icons'

function usageFoot({ creditsPerMinute, monthCredits, reservedSeconds, byAgent }: PhoneCredits): string {
  if (creditsPerMinute === null) return '未定价，不计费'
  const spent = formatCreditsLabel(monthCredits)
  if (reservedSeconds > 0) return `${spent} · 另有 ${formatPhoneDuration(reservedSeconds)} 正在通话`
  const [most] = byAgent.toSorted((a, b) => b.seconds - a.seconds)
  return most?.seconds ? `${spent} · 用得最多：${most.name || most.agentId}` : spent
}

export function PhoneCreditsCard({ credits }: { credits: PhoneCredits }) {
  const go = useKovraNav((nav) => nav.go)
  const { wallet, creditsPerMinute: price } = credits
  const [balance, unit] = wallet.enforced ? formatCreditsLabel(wallet.balanceCredits).split(' ') : ['不限']
  const usageLink = <LinkButton onClick={() => go({ name: 'admin', tab: 'usage' })}>在「计费与用量」查看</LinkButton>
  return (
    <div className="kv-stats kv-phones-stats">
      <StatTile
        icon={<IconCoins />}
        tone={creditsTooLowForCall(credits) ? 'amber' : 'green'}
        label="钱包余额"
        value={balance}
        unit={unit}
        foot={wallet.enforced ? usageLink : '企业没有积分合同，电话不受余额限制'}
      />
      <StatTile
        icon={<IconClock />}
        tone="blue"
        label="本月电话用量"
        value={formatPhoneDuration(credits.monthSeconds)}
        foot={usageFoot(credits)}
      />
      <StatTile
        icon={<IconPhone />}
        label="电话单价"
        {...(price === null
          ? { tone: 'amber', value: '未定价', foot: '未定价，不计费：通话照常可打，不从钱包扣积分' }
          : { tone: 'gray', value: price, unit: '积分/分', foot: '按接通时长逐秒计；不足 10 秒不收' })}
      />
    </div>
  )
}
