import type { DashboardData } from '@/core/api/company/dashboard'
import { formatOneDecimal } from '@/core/format/numbers'
import { useTranslate } from '@/core/i18n'
import { StatTile } from '@/ui/card'
import { IconBarChart, IconBriefcase, IconRobot, IconUserClock } from '@/ui/icons'

export function DashboardStatsStrip({ data }: { data: DashboardData }) {
  const t = useTranslate()
  const { activeWork, openWork, myOpenWork, employees, aiContribution } = data.stats
  return (
    <div className="kv-stats">
      <StatTile
        icon={<IconBriefcase />}
        tone="blue"
        label={t('dash.statActive')}
        value={activeWork}
        foot={t('dash.statActiveFoot', { open: openWork })}
      />
      <StatTile
        icon={<IconUserClock />}
        tone="amber"
        label={t('dash.statMine')}
        value={myOpenWork}
        foot={t('dash.statMineFoot')}
      />
      <StatTile
        icon={<IconRobot />}
        tone="purple"
        label={t('dash.statOnline')}
        value={employees.online}
        foot={t('dash.statOnlineFoot', { total: employees.total, working: employees.working })}
      />
      <StatTile
        icon={<IconBarChart />}
        tone="green"
        label={t('dash.statAi')}
        value={formatOneDecimal(aiContribution.activeHours)}
        unit={t('dash.statAiUnit')}
        foot={t('dash.statAiFoot', { runs: aiContribution.completedRuns })}
      />
    </div>
  )
}
