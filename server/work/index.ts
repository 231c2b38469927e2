import { onRunEnded } from '../employees/runs'
import type { Feature } from '../feature'
import { onApprovalEnded } from '../inbox/approvals'
import { boardRoutes } from './boards'
import { examples } from './examples'
import { projectRoutes } from './projects'
import { tables } from './records'
import { finishRun, followApproval, followRun, takeUp } from './work-items'

export const work: Feature = {
  tables,
  routes: [...boardRoutes, ...projectRoutes],
  jobs: [takeUp, finishRun],
  hooks: [onRunEnded.with(followRun), onApprovalEnded.with(followApproval)],
  examples,
}
