// The small signs that the session list, the terminal's head and the card in a chat share.
import './marks.css'
import type { ActivityState } from '@/core/api/computers/terminal-wire'
import { translate } from '@/core/i18n'
import { Badge } from '@/ui/badge'
import { cssVars } from '@/ui/css-vars'
import { type IconComponent, IconRobot, IconUser } from '@/ui/icons'
import { ProgressBar } from '@/ui/progress-bar'
import { aiSessionStateLabel, usageLevel } from './sessions'

export const originIcon = (origin: string) => (origin === 'agent' ? IconRobot : IconUser)

export const Marked = ({ icon: Icon, children }: { icon?: IconComponent; children?: string }) => (
  <span className="kv-marked">
    {Icon && <Icon />}
    {children}
  </span>
)

const STATE_TONES = { working: 'blue', waiting: 'amber', idle: 'gray' } as const
const USAGE_TONES = { normal: 'blue', warn: 'amber', danger: 'red' } as const

export function StateBadge({ status, activityState }: { status: string; activityState?: ActivityState }) {
  if (status === 'failed' || status === 'completed') {
    return (
      <Badge tone={status === 'failed' ? 'red' : 'green'} compact>
        {status === 'failed' ? translate('terminal.state.failed') : translate('terminal.state.completed')}
      </Badge>
    )
  }
  const { text, tone } = aiSessionStateLabel(status === 'running' ? activityState : 'idle')
  return (
    <Badge tone={STATE_TONES[tone]} compact dot className={tone === 'idle' ? undefined : 'kv-badge-live'}>
      {text}
    </Badge>
  )
}

export const ContextBar = ({ percent }: { percent: number }) => (
  <ProgressBar className="kv-context-bar" percent={Math.max(2, percent)} tone={USAGE_TONES[usageLevel(percent)]} />
)

export const Light = ({ tone, live }: { tone: 'avail' | 'waiting' | 'working' | 'resting'; live?: boolean }) => (
  <i className={live ? 'kv-light kv-light-live' : 'kv-light'} style={cssVars({ p: `var(--${tone})` })} />
)
