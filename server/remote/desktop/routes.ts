import type { ComputerUse, DesktopControl, DesktopSession, DesktopState } from '@/core/api/computers/desktops'
import type { RemoteMode } from '@/core/api/computers/remote-sessions'
import { sumOf } from '@/core/rules/lists'
import { conflict, forbidden } from '../../http/refusal'
import { asManager, inCompany } from '../../http/route'
import { DAY } from '../../time'
import { runtimeOf } from '../records'
import { signallingRoutes } from '../roads'
import { grantSession, sessionOf, sessionsAt } from '../sessions'
import { namedWorkplace, requireOnline, workplaceOf } from '../workplace'
import { changeControl, controllerOf, desktopOf, toControl } from './control'
import { displayOf } from './displays'
import type { Gate } from './gate'
import { noteWatching, otherWatchers, relay, requireRoomToWatch, service } from './service'
import { confineView } from './targets'

const { base } = service

export const routes = [
  inCompany(`GET ${base}`, (call): DesktopState => {
    const workplace = workplaceOf(call)
    const desktop = desktopOf(call, workplace)
    const nameOf = (userId: string | null) => (userId ? call.db.users.get(userId)?.name : undefined)
    if (call.query('watching') === '1') noteWatching(call, workplace)
    return {
      control: toControl(desktop),
      controllerName: nameOf(desktop.controllerUserId),
      access: workplace.right.mode,
      lockedAppId: workplace.right.appId ?? undefined,
      watchers: otherWatchers(call, workplace).map((userId) => ({ name: nameOf(userId) ?? '' })),
      os: workplace.computer.os === 'darwin' ? 'darwin' : 'linux',
      // Whoever is confined to an application neither sees the dialog nor could answer it.
      attention: desktop.attention && !workplace.right.appId ? 'system_dialog' : undefined,
      lastChange: desktop.lastChange,
    }
  }),

  inCompany(`POST ${base}/control`, (call): { control: DesktopControl; sessionMode?: RemoteMode } => {
    const workplace = workplaceOf(call)
    const action = call.body.oneOf('action', ['take', 'take_over', 'release'])
    const sessionId = action === 'release' && call.body.optionalText('sessionId')
    const isKept = sessionsAt(call, service, workplace).some(
      ({ id, userId }) => id === sessionId && userId === call.user.id,
    )
    return { control: toControl(changeControl(call, workplace, action)), sessionMode: isKept ? 'view' : undefined }
  }),

  inCompany.waiting(`POST ${base}/sessions`, async (call): Promise<DesktopSession> => {
    const workplace = workplaceOf(call)
    const mode = call.body.oneOf('mode', ['view', 'control'])
    requireOnline(workplace)
    requireRoomToWatch(call, workplace)
    const display = await displayOf(call, workplace)
    await confineView(call, workplace, display)
    if (mode === 'control' && controllerOf(call, workplace) !== call.user.id)
      throw conflict('desktop_not_controlled_by_you')
    const { session, grant } = grantSession(call, service, workplace, {
      mode,
      detail: { gates: new Set<Gate>(), showsOnly: (appId: string) => display.showsOnly(appId) },
    })
    return { ...grant, relay: runtimeOf(call, workplace.computer.id).relay, path: relay.pathFor(call, session) }
  }),

  ...signallingRoutes(service),

  inCompany(`POST ${base}/sessions/:sessionId/upgrade`, (call) => {
    if (workplaceOf(call).right.mode === 'view') throw forbidden('forbidden')
    const session = sessionOf(call, service)
    const upgraded = controllerOf(call, session.workplace) === call.user.id
    if (upgraded) session.mode = 'control'
    return { upgraded }
  }),

  // The real service keeps these for its statistics.
  inCompany(`POST ${base}/sessions/:sessionId/outcome`, (call) => void sessionOf(call, service)),

  asManager(`GET ${base}/computer-use`, (call): ComputerUse => {
    const { employee } = namedWorkplace(call)
    const since = Date.now() - (Number(call.query('days')) || 7) * DAY
    const turns = call.db.computerTurns
      .by('company', call.company.id)
      .filter(({ employeeId, at }) => employeeId === employee?.id && Date.parse(at) >= since)
    const figures = [
      ...(['level1', 'level2', 'level3', 'screenshots', 'checksPassed', 'checksFailed'] as const),
      ...(['unknown', 'refused', 'handbacks'] as const),
    ]
    const totals = figures.map((figure) => [figure, sumOf(turns, ({ counts }) => counts[figure])])
    return { turns: turns.length, totals: Object.fromEntries(totals) }
  }),
]
