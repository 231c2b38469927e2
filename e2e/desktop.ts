// Steps on a remote desktop, for journeys and figures.
import type { Locator, Page } from 'playwright-core'
import { found } from '../server/http/refusal'
import { runningDisplay } from '../server/remote/desktop/displays'
import type { DrawnScreen } from '../server/remote/desktop/drawn/drawn-screen'
import { findWorkplace } from '../server/remote/workplace'
import { companies, computers, type TestServer } from '../server/testing'

export const workplaceAt = ({ app }: TestServer, computerId: string = computers.desk) =>
  found(findWorkplace(app, companies.songjian, computerId), computerId)

export const drawnScreenAt = (server: TestServer, computerId?: string) =>
  runningDisplay(server.app, workplaceAt(server, computerId))?.screen as DrawnScreen

/** What has been typed into the window in front since its last line break. */
export const lastLineAt = (server: TestServer, computerId?: string) =>
  drawnScreenAt(server, computerId).scene.windows.at(-1)?.text.split('\n').at(-1)

export const pictureIn = (within: Page | Locator, mode: 'view' | 'control') =>
  within.locator(`.kv-remote-picture[data-mode="${mode}"] canvas`)
