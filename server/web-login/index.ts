import { chatScripts } from '../employees/turns'
import type { Feature } from '../feature'
import { todoSources } from '../inbox/todo'
import { MINUTE } from '../time'
import { examples } from './examples'
import { endStaleLogins, loginScript, loginTodos } from './requests'
import { loginRoutes } from './routes'
import { loginSocket } from './session'

export const webLogin: Feature = {
  routes: loginRoutes,
  socketRoutes: [loginSocket],
  hooks: [todoSources.with(loginTodos), chatScripts.with(loginScript)],
  examples,
  start: (app) => app.timers.every(MINUTE, () => app.store.write(() => endStaleLogins(app))),
}
