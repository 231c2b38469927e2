import type { Feature } from '../feature'
import { approvalEffect, onApprovalEnded } from '../inbox/approvals'
import { todoSources } from '../inbox/todo'
import { onEmployeeMailed } from '../messaging/email'
import { onMessageSent } from '../messaging/messages'
import { HOUR, SECOND } from '../time'
import { employeeAccessRoutes, settleAccess } from './access'
import { carryOutHire, carryOutMove } from './approval-effects'
import { examples } from './examples'
import { forgetOldCopies, wakeComputer } from './memories'
import { advanceMigration, resumeWaitingMigrations } from './migrations'
import { onTurnEnded } from './performance'
import { developerRoutes } from './routes/developer'
import { editorRoutes } from './routes/editor'
import { grantRoutes } from './routes/grants'
import { memoryRoutes } from './routes/memories'
import { moveRoutes } from './routes/moves'
import { profileRoutes } from './routes/profile'
import { staffRoutes } from './routes/staff'
import { workMethodRoutes } from './routes/work-methods'
import { endOrphanedRuns, onRunEnded } from './runs'
import { workDirTodos } from './sessions'
import { carryOut, holdTurn, releaseTurns, settleStep, toolApprovalScript } from './sign-offs'
import { askEmployees, chatScripts, dropSettledTurns, resumeTurns, wakeEmployee } from './turns'
import { countMethodReads } from './work-methods'

export const employees: Feature = {
  routes: [
    ...employeeAccessRoutes,
    ...staffRoutes,
    ...editorRoutes,
    ...profileRoutes,
    ...memoryRoutes,
    ...workMethodRoutes,
    ...grantRoutes,
    ...moveRoutes,
    ...developerRoutes,
  ],
  jobs: [carryOut, advanceMigration, wakeComputer],
  examples,
  hooks: [
    todoSources.with(workDirTodos),
    onRunEnded.with(countMethodReads),
    approvalEffect('agent_hire', carryOutHire),
    approvalEffect('agent_move', carryOutMove),
    onMessageSent.with(askEmployees),
    onEmployeeMailed.with((call, thread, employeeId, prompt) =>
      wakeEmployee(call, thread, { employeeId, prompt, cause: 'message' }),
    ),
    approvalEffect('agent_use', settleAccess),
    approvalEffect('budget', releaseTurns),
    onApprovalEnded.with(settleStep),
    onTurnEnded.with(holdTurn),
    chatScripts.with(toolApprovalScript),
  ],
  repair: dropSettledTurns,
  start(app) {
    // First, since the write below fails on a full disk.
    resumeTurns(app)
    app.timers.every(SECOND, () => resumeWaitingMigrations(app))
    app.timers.every(HOUR, () => app.store.write(() => forgetOldCopies(app)))
    app.store.write(() => {
      endOrphanedRuns(app)
      forgetOldCopies(app)
    })
  },
}
