import { extendedApi } from '@/core/api/extended'
import { useTranslate } from '@/core/i18n'
import { useResource } from '@/core/resource'
import { IconMonitor } from '@/ui/icons'
import { Fact, Facts } from '@/ui/page/facts'
import { Skeleton } from '@/ui/states'
import { Hint, Section } from '../parts'

const COMPUTER_USE_DAYS = 7

export function ComputerUseCard({ computerId, agentId }: { computerId: string; agentId: string }) {
  const t = useTranslate()
  const { data, error } = useResource(`computer-use:${computerId}:${agentId}`, () =>
    extendedApi.computerUse(computerId, agentId, COMPUTER_USE_DAYS),
  )
  const head = { icon: <IconMonitor />, title: t('computerUse.title', { days: COMPUTER_USE_DAYS }) }
  if (!data)
    return (
      !error && (
        <Section {...head}>
          <Skeleton rows={1} height={20} />
        </Section>
      )
    )
  const { turns, totals } = data
  const count = (
    key: 'level1' | 'level2' | 'level3' | 'screenshots' | 'unknown' | 'refused' | 'handbacks',
    matters = false,
  ) => (
    <Fact label={t(`computerUse.${key}`)}>
      <span className={matters && totals[key] > 0 ? 'kv-text-amber' : undefined}>{totals[key]}</span>
    </Fact>
  )
  return (
    <Section {...head} count={turns > 0 && t('computerUse.turns', { n: turns })}>
      {turns > 0 && (
        <Facts pairs>
          {count('level1')}
          {count('level2')}
          {count('level3')}
          {count('screenshots')}
          <Fact label={t('computerUse.checks')}>
            <span className={totals.checksFailed > 0 ? 'kv-text-amber' : undefined}>
              {t('computerUse.checksValue', { passed: totals.checksPassed, failed: totals.checksFailed })}
            </span>
          </Fact>
          {count('unknown', true)}
          {count('refused')}
          {count('handbacks', true)}
        </Facts>
      )}
      <Hint>{t(turns > 0 ? 'computerUse.hint' : 'computerUse.empty')}</Hint>
    </Section>
  )
}
