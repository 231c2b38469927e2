// The small signs that the session list, the terminal's head and the card in a chat share.
import { translate } from '@/core/i18n'
import './marks.css'
import type { ComponentType } from 'react'
import type { ActivityState } from '@/core/api/computers/terminal-wire'
import { Badge } from '@/ui/badge'
import { cssVars } from '@/ui/css-vars'
import {
  IconBranch,
  IconClock,
  IconLock,
  IconMenu,
  IconMessage,
  IconMonitor,
  IconPin,
  IconPlay,
  IconPlus,
  IconRobot,
  IconUser,
} from '@/ui/icons'
import { ProgressBar } from '@/ui/progress-bar'
import { aiSessionStateLabel, usageLevel } from './sessions'

const ICONS: Record<string, ComponentType | null> = {
  '🤖': IconRobot,
  '👤': IconUser,
  '🌿': IconBranch,
  '⏱': IconClock,
  '🔒': IconLock,
  '📌': IconPin,
  '💬': IconMessage,
  '🖥️': IconMonitor,
  '☰': IconMenu,
  '▶': IconPlay,
  '+': IconPlus,
  '⚡': null,
  '☁️': null,
  '🟡': null,
  '🟢': null,
}

/** A text that begins with an emoji. It is drawn as one of our own icons, or left to the colour around it. */
export function Marked({ children }: { children: string }) {
  const [sign = ''] = children.split(' ')
  const Icon = ICONS[sign]
  if (Icon === undefined) return children
  return (
    <span className="kv-marked">
      {Icon && <Icon />}
      {children.slice(sign.length + 1)}
    </span>
  )
}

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
      <Marked>{text}</Marked>
    </Badge>
  )
}

export const ContextBar = ({ percent }: { percent: number }) => (
  <ProgressBar className="kv-context-bar" percent={Math.max(2, percent)} tone={USAGE_TONES[usageLevel(percent)]} />
)

export const Light = ({ tone, live }: { tone: 'avail' | 'waiting' | 'working' | 'resting'; live?: boolean }) => (
  <i className={live ? 'kv-light kv-light-live' : 'kv-light'} style={cssVars({ p: `var(--${tone})` })} />
)
