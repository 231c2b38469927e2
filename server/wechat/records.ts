import type { WechatChat, WechatComputer, WechatGrant } from '@/core/api/channels/wechat'
import type { Iso } from '@/core/api/common'
import { type OfCompany, ofCompany } from '../store/tables'

/** What a Mac reports of WeChat. `id` is the computer's; one without a report has neither program. */
export interface WechatReport
  extends OfCompany,
    Pick<WechatComputer, 'accountRef' | 'compatible' | 'missingPrograms' | 'clientVersion' | 'toolVersion'> {
  running: boolean
  /** When it last started, stopped, signed in or signed out. */
  changedAt: Iso
  chats: WechatChat[]
}

/** An account that is bound to a computer. Its grants name chats of that account alone. */
export interface WechatInstance extends OfCompany {
  computerId: string
  accountRef: string
  label: string
  grants: (WechatGrant & { agentId: string })[]
}

export const tables = () => ({
  wechatReports: ofCompany<WechatReport>(),
  wechatInstances: ofCompany<WechatInstance>(),
})
