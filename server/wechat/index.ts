import { onOffboarding } from '../employees/staffing'
import type { Feature } from '../feature'
import { todoSources } from '../inbox/todo'
import { endGrants, wechatTodos } from './accounts'
import { examples } from './examples'
import { wechatRoutes } from './routes'

export const wechat: Feature = {
  routes: wechatRoutes,
  hooks: [todoSources.with(wechatTodos), onOffboarding.with(endGrants)],
  examples,
}
