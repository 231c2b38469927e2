import type { WechatOperation } from '../../rules/company/wechat'
import type { Iso } from '../common'
import { del, get, path, post, put } from '../request'

export interface WechatComputer {
  computerId: string
  computerName: string
  agentId: string | null
  agentName: string | null
  /** None until its account is bound. */
  instanceId: string | null
  /** The account that is signed in now. */
  accountRef: string | null
  reportedAt: Iso | null
  compatible: boolean
  loggedIn: boolean
  missingPrograms: string[]
  clientVersion: string | null
  toolVersion: string | null
}

export interface WechatGrant {
  operations: WechatOperation[]
  chatRefs: string[]
}

export interface WechatInstanceGrant extends Pick<WechatGrant, 'operations'> {
  agentId: string
}

export interface WechatChat {
  ref: string
  name: string
  kind: 'group' | 'contact'
}

export interface WechatEmployeeGrantState extends WechatGrant {
  enabled: boolean
  platformEnabled: boolean
  granted: boolean
  instanceId: string | null
  label: string | null
  /** The bound account is the one that is signed in. */
  ready: boolean
  eligibleOperations: WechatOperation[]
  chats: WechatChat[]
}

export interface WechatAccounts {
  enabled: boolean
  computers: WechatComputer[]
}

const instance = (id: string) => path`/kovra/wechat/instances/${id}`
const grant = (id: string, agentId: string) => instance(id) + path`/grants/${agentId}`

export const wechatApi = {
  accounts: () => get<WechatAccounts>('/kovra/wechat'),
  bind: (account: { computerId: string; accountRef: string | null; label: string }) =>
    post('/kovra/wechat/instances', account),
  unbind: (instanceId: string) => del(instance(instanceId)),
  grants: (instanceId: string) => get<{ grants: WechatInstanceGrant[] }>(`${instance(instanceId)}/grants`),
  employee: (agentId: string) => get<WechatEmployeeGrantState>(path`/kovra/wechat/employees/${agentId}`),
  grant: (instanceId: string, agentId: string, allowed: WechatGrant) => put(grant(instanceId, agentId), allowed),
  revoke: (instanceId: string, agentId: string) => del(grant(instanceId, agentId)),
}

/** The computers, with the grants on all their accounts in one list. */
export async function loadWechatOverview(): Promise<WechatAccounts & { grants: WechatInstanceGrant[] }> {
  const { enabled, computers } = await wechatApi.accounts()
  if (!enabled) return { enabled, computers: [], grants: [] }
  const instanceIds = new Set(computers.flatMap(({ instanceId }) => instanceId || []))
  const answers = await Promise.all([...instanceIds].map(wechatApi.grants))
  return { enabled, computers, grants: answers.flatMap(({ grants }) => grants) }
}
