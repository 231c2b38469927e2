import * as account from './account/records'
import * as billing from './billing/records'
import * as calendar from './calendar/records'
import * as catalogue from './catalogue/records'
import * as company from './company/records'
import * as components from './components/records'
import * as computers from './computers/records'
import * as connections from './connections/records'
import * as connectors from './connectors/records'
import * as documents from './documents/records'
import * as employees from './employees/records'
import * as files from './files/records'
import * as fleet from './fleet/records'
import { receiptTables } from './http/once'
import * as inbox from './inbox/records'
import { jobTables } from './jobs'
import * as knowledge from './knowledge/records'
import * as live from './live/records'
import * as messaging from './messaging/records'
import * as phone from './phone/records'
import * as platform from './platform/records'
import * as aiWorkspace from './remote/ai-workspace/records'
import * as desktop from './remote/desktop/records'
import * as workspaceFiles from './remote/files/records'
import * as remote from './remote/records'
import * as terminal from './remote/terminal/records'
import * as requirements from './requirements/records'
import * as shipping from './shipping/records'
import * as templates from './templates/records'
import * as webLogin from './web-login/records'
import * as wechat from './wechat/records'
import * as work from './work/records'

/** Every table, by name. Each stands beside its record. */
export const createTables = () => ({
  ...jobTables(),
  ...receiptTables(),
  ...files.tables(),
  ...company.tables(),
  ...account.tables(),
  ...messaging.tables(),
  ...inbox.tables(),
  ...billing.tables(),
  ...computers.tables(),
  ...employees.tables(),
  ...templates.tables(),
  ...connections.tables(),
  ...fleet.tables(),
  ...connectors.tables(),
  ...components.tables(),
  ...remote.tables(),
  ...desktop.tables(),
  ...workspaceFiles.tables(),
  ...aiWorkspace.tables(),
  ...terminal.tables(),
  ...webLogin.tables(),
  ...documents.tables(),
  ...work.tables(),
  ...shipping.tables(),
  ...calendar.tables(),
  ...knowledge.tables(),
  ...live.tables(),
  ...phone.tables(),
  ...wechat.tables(),
  ...requirements.tables(),
  ...catalogue.tables(),
  ...platform.tables(),
})
