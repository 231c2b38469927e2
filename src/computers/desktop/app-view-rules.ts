import type { RemoteApp, ViewTarget } from '@/core/api/computers/desktops'
import { clamp } from '@/core/rules/values'
import type { Size } from './preferences'

type AppTarget = Extract<ViewTarget, { kind: 'app' }>

export const targetOf = ({ appId, pid, windowId }: Omit<AppTarget, 'kind'>): AppTarget => ({
  kind: 'app',
  appId,
  pid,
  windowId,
})

export const findAppByHint = (apps: RemoteApp[], hint: string) =>
  apps.find(({ appId, name }) => [appId, name].some((text) => text.toLowerCase().includes(hint.trim().toLowerCase())))

export const findAppById = (apps: RemoteApp[], appId: string) =>
  apps.find((app) => app.appId.toLowerCase() === appId.toLowerCase())

export const findTargetedApp = (apps: RemoteApp[], { appId, pid }: AppTarget) =>
  apps.find((app) => app.pid === pid) ?? findAppById(apps, appId) ?? findAppByHint(apps, appId)

interface BannerFacts {
  target: ViewTarget
  apps: RemoteApp[]
  appsLoaded: boolean
  appsBusy: boolean
  lastKnownName?: string
}

export function singleAppBannerFor({ target, apps, appsLoaded, appsBusy, lastKnownName }: BannerFacts) {
  if (target.kind !== 'app' || !appsLoaded || appsBusy) return null
  const app = findTargetedApp(apps, target)
  if (!app) return { kind: 'closed', appId: target.appId, appName: lastKnownName ?? target.appId } as const
  const { appId, name: appName, pid, windowId } = app
  return app.minimized ? ({ kind: 'minimized', appId, appName, pid, windowId } as const) : null
}

/** Video encoders want even sides. */
function even(value: number, low: number, high: number): number {
  const side = clamp(Math.round(value), low, high)
  return side - (side % 2)
}

/** The size at which an application's window suits the viewer's own. */
export function suggestFrameSize(viewer: Size & { compact: boolean; reserveTrackpad?: boolean }): Size {
  const [w, h] = [Math.max(320, viewer.width), Math.max(320, viewer.height)]
  if (!viewer.compact) return { width: even(w - 80, 640, 1600), height: even(h - 160, 480, 1080) }
  if (h < w) return { width: even(w * 1.25, 640, 1280), height: even((h - 72) * 1.25, 480, 800) }
  const reserve = viewer.reserveTrackpad === false ? 116 : 260
  return { width: even(w * 1.5, 540, 720), height: even((h - reserve) * 1.5, 640, 1160) }
}
