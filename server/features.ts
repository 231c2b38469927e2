import { account } from './account'
import { assets } from './assets'
import { billing } from './billing'
import { calendar } from './calendar'
import { catalogue } from './catalogue'
import { company } from './company'
import { components } from './components'
import { computers } from './computers'
import { connections } from './connections'
import { connectors } from './connectors'
import { dashboard } from './dashboard'
import { documents } from './documents'
import { employees } from './employees'
import type { Feature } from './feature'
import { files } from './files'
import { fleet } from './fleet'
import { inbox } from './inbox'
import { knowledge } from './knowledge'
import { live } from './live'
import { machines } from './machines'
import { messaging } from './messaging'
import { oversight } from './oversight'
import { phone } from './phone'
import { platform } from './platform'
import { realtime } from './realtime'
import { remote } from './remote'
import { aiWorkspace } from './remote/ai-workspace'
import { remoteDesktop } from './remote/desktop'
import { workspaceFiles } from './remote/files'
import { terminal } from './remote/terminal'
import { requirements } from './requirements'
import { shipping } from './shipping'
import { templates } from './templates'
import { webLogin } from './web-login'
import { wechat } from './wechat'
import { work } from './work'

/** Lowest first, as in `scripts/floors.grit`. A feature calls only those before it, and reaches the others by hooks. */
// biome-ignore format: one a line
export const features: Feature[] = [
  realtime,
  files,
  company,
  account,
  messaging,
  inbox,
  billing,
  computers,
  employees,
  templates,
  connections,
  fleet,
  connectors,
  components,
  machines,
  remote,
  remoteDesktop,
  workspaceFiles,
  aiWorkspace,
  terminal,
  webLogin,
  documents,
  work,
  shipping,
  calendar,
  knowledge,
  assets,
  live,
  phone,
  wechat,
  oversight,
  requirements,
  catalogue,
  dashboard,
  platform,
]
