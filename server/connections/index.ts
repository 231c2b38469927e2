import { derivesFlags } from '../company/flags'
import { onDeparture } from '../company/roster'
import { onOffboarding } from '../employees/staffing'
import type { Feature } from '../feature'
import { todoSources } from '../inbox/todo'
import { MINUTE } from '../time'
import { handoffRoutes } from './credential-handoff-routes'
import { endAccounts, expireHandoffs, handoffTodos, withdrawHandoffsTo } from './credential-handoffs'
import { credentialRoutes } from './credential-routes'
import { examples } from './examples'
import { missingCredentialTodos } from './missing-credentials'

export const connections: Feature = {
  routes: [...handoffRoutes, ...credentialRoutes],
  hooks: [
    derivesFlags.with(({ db }, { id }) => ({
      kovra_connectors: db.connections.by('company', id).some(({ disabled }) => !disabled),
    })),
    todoSources.with(missingCredentialTodos),
    todoSources.with(handoffTodos),
    onDeparture.with(withdrawHandoffsTo),
    onOffboarding.with(endAccounts),
  ],
  examples,
  start: (app) => app.timers.every(MINUTE, () => app.store.write(() => expireHandoffs(app))),
}
