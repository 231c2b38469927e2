import { rmSync } from 'node:fs'
import type { WorkspaceFilesPolicy, WorkspaceListing } from '@/core/api/computers/files'
import type { RemoteSession } from '@/core/api/computers/remote-sessions'
import type { Feature } from '../../feature'
import { type Call, inCompany } from '../../http/route'
import { SECOND } from '../../time'
import { signallingRoutes } from '../roads'
import { grantSession } from '../sessions'
import { namedWorkplace, requireOnline } from '../workplace'
import { furnishesWorkspace } from '../workspace'
import { fileService } from './channel'
import { finishErrands, runErrands } from './courier'
import { examples, furnish } from './examples'
import { arrivalsFolder, Folders } from './folders'
import { browsedWorkplace, policyAt } from './policy'
import { transferRoutes } from './transfers'

const { base } = fileService

function foldersOf(call: Call, agentId?: string): Folders {
  const workplace = browsedWorkplace(call, agentId)
  requireOnline(workplace)
  return new Folders(call, workplace)
}

export const workspaceFiles: Feature = {
  routes: [
    inCompany(`GET ${base}/policy`, (call): WorkspaceFilesPolicy => policyAt(call, namedWorkplace(call))),
    inCompany(
      `GET ${base}/entries`,
      (call): WorkspaceListing => foldersOf(call, call.query('agentId')).list(call.query('subpath') ?? ''),
    ),
    inCompany(`POST ${base}/mkdir`, (call) => ({ relPath: foldersOf(call).mkdir(call.body.rawText('subpath')) })),
    inCompany(`POST ${base}/delete`, (call) => ({ relPath: foldersOf(call).remove(call.body.rawText('subpath')) })),
    inCompany(
      `POST ${base}/sessions`,
      (call): RemoteSession =>
        grantSession(call, fileService, browsedWorkplace(call), { mode: 'control', detail: undefined }).grant,
    ),
    ...signallingRoutes(fileService),
    ...transferRoutes,
  ],
  hooks: [furnishesWorkspace.with(furnish)],
  examples,
  start(app) {
    rmSync(arrivalsFolder(app), { recursive: true, force: true })
    app.timers.every(SECOND, () => runErrands(app))
  },
  stop: finishErrands,
}
