// The whole desktop or one application. All viewers see the same screen, so a person who is confined to an
// application has a session only while the screen shows nothing else.
import type { DesktopView, ViewTarget } from '@/core/api/computers/desktops'
import type { Body } from '../../http/body'
import { conflict, forbidden, found, invalid } from '../../http/refusal'
import { type Call, inCompany } from '../../http/route'
import { endLapsedSessions } from '../sessions'
import { requireOnline, workplaceOf } from '../workplace'
import { controllerOf } from './control'
import { type Display, displayOf } from './displays'
import { connectedPeople, service } from './service'

type Place = ReturnType<typeof workplaceOf>

const SIDES = { min: 320, max: 2048 }

const toView = ({ screen, target }: Display): DesktopView => ({
  apps: screen.apps(),
  capabilities: { singleApp: true, dynamicResize: true },
  target,
})

function requireNoOtherController(call: Call, workplace: Place): void {
  const controller = controllerOf(call, workplace)
  if (controller && controller !== call.user.id) throw conflict('A colleague controls this computer')
}

const show = (call: Call, display: Display, target: ViewTarget) =>
  display.show(target, call.user.id, () => endLapsedSessions(call))

/** Before a session is granted. It takes the screen neither from a controller nor from whoever chose what it shows. */
export async function confineView(call: Call, workplace: Place, display: Display): Promise<void> {
  const { appId } = workplace.right
  if (!appId || display.showsOnly(appId)) return
  const app = display.findApp(appId)
  if (!app) throw conflict('locked_app_not_running')
  requireNoOtherController(call, workplace)
  if (connectedPeople(call, workplace).includes(display.chosenBy ?? ''))
    throw conflict('A colleague is using the screen')
  await show(call, display, { kind: 'app', appId: app.appId, pid: app.pid })
}

function readFit(fit: Body | null) {
  if (!fit) return undefined
  const side = (name: string) => Math.round(fit.number(name, SIDES.min, SIDES.max))
  return { width: side('width'), height: side('height'), restoreOnClose: true } as const
}

function readTarget(call: Call, display: Display, lockedAppId: string | null): ViewTarget {
  const asked = call.body.object('target')
  if (!asked) throw invalid('target is missing')
  const appId = asked.oneOf('kind', ['desktop', 'app']) === 'app' ? asked.text('appId') : null
  if (lockedAppId && appId?.toLowerCase() !== lockedAppId.toLowerCase()) throw forbidden('app_scope_locked')
  if (!appId) return { kind: 'desktop' }
  if (lockedAppId && !display.findApp(appId)) throw conflict('locked_app_not_running')
  const app = found(display.findApp(appId), 'Application')
  return { kind: 'app', appId: app.appId, pid: app.pid, fitViewport: readFit(asked.object('fitViewport')) }
}

export const targetRoutes = [
  inCompany.waiting(`GET ${service.base}/apps`, async (call) => {
    const workplace = workplaceOf(call)
    requireOnline(workplace)
    return { ...toView(await displayOf(call, workplace)), enabled: true, lockedAppId: workplace.right.appId }
  }),

  inCompany.waiting(`POST ${service.base}/target`, async (call): Promise<DesktopView> => {
    const workplace = workplaceOf(call)
    requireOnline(workplace)
    const display = await displayOf(call, workplace)
    const target = readTarget(call, display, workplace.right.appId)
    if (workplace.right.mode === 'view') throw forbidden('forbidden')
    requireNoOtherController(call, workplace)
    await show(call, display, target)
    return toView(display)
  }),
]
