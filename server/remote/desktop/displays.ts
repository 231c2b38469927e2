// The screen of each workplace, started at first use, and what it is set to show.
import type { RemoteApp, ViewTarget } from '@/core/api/computers/desktops'
import type { App } from '../../app'
import { inMemory } from '../../memory'
import type { Workplace } from '../workplace'
import { workspaceFolder } from '../workspace'
import { desktopOf } from './control'
import { DrawnScreen } from './drawn/drawn-screen'
import { FULL_SIZE, type Screen } from './screen'
import { hasXDesktop, XScreen } from './x11/x-screen'

export class Display {
  /** Says "desktop" as long as anything but the one application may be on the screen. */
  target: ViewTarget = { kind: 'desktop' }
  /** Who chose the target. */
  chosenBy: string | null = null
  private changing: Promise<unknown> = Promise.resolve()

  constructor(readonly screen: Screen) {}

  findApp(appId: string): RemoteApp | undefined {
    return this.screen.apps().find((app) => app.appId.toLowerCase() === appId.toLowerCase())
  }

  showsOnly(appId: string): boolean {
    return this.target.kind === 'app' && this.target.appId.toLowerCase() === appId.toLowerCase()
  }

  /** One change at a time. `beforeShowing` runs when nothing new is on the screen yet. */
  show(target: ViewTarget, userId: string, beforeShowing: () => void): Promise<void> {
    const change = this.changing.then(async () => {
      const app = target.kind === 'app' ? target : null
      if (!app || !this.showsOnly(app.appId)) this.target = { kind: 'desktop' }
      this.chosenBy = userId
      beforeShowing()
      await this.screen.show(app?.appId ?? null, app?.fitViewport ?? FULL_SIZE)
      this.target = target
    })
    this.changing = change.catch(() => {})
    return change
  }
}

const starting = inMemory(() => new Map<string, Promise<Display>>())
const running = inMemory(() => new Map<string, Display>())

async function startScreen(app: App, workplace: Workplace): Promise<Screen> {
  const { computer, employee, key } = workplace
  if (app.settings.xDesktop && computer.os === 'linux' && hasXDesktop()) {
    const onLost = () => [starting, running].map((displays) => displays(app).delete(key))
    const screen = await XScreen.start(workspaceFolder(app, workplace), onLost).catch(app.reportFault)
    if (screen) return screen
  }
  const answerDialog = () =>
    void app.store.write(() => app.db.desktops.put({ ...desktopOf(app, workplace), attention: false }))
  return DrawnScreen.start({
    owner: employee?.name ?? computer.name,
    answerDialog: desktopOf(app, workplace).attention ? answerDialog : null,
    onFault: app.reportFault,
  })
}

export function displayOf(app: App, workplace: Workplace): Promise<Display> {
  const { key } = workplace
  const start = async () => {
    try {
      const display = new Display(await startScreen(app, workplace))
      running(app).set(key, display)
      return display
    } catch (error) {
      starting(app).delete(key)
      throw error
    }
  }
  const display = starting(app).get(key) ?? start()
  starting(app).set(key, display)
  return display
}

export const runningDisplay = (app: App, { key }: Workplace) => running(app).get(key)

export async function closeDisplays(app: App): Promise<void> {
  await Promise.allSettled(starting(app).values())
  for (const { screen } of running(app).values()) screen.close()
}
