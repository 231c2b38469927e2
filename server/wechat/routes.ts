import type { WechatAccounts, WechatInstanceGrant } from '@/core/api/channels/wechat'
import { flagsOf, requireFlag } from '../company/flags'
import { employeeOf } from '../company/participants'
import { conflict, forbidden, found, invalid } from '../http/refusal'
import { asManager, type Call, recordOf } from '../http/route'
import { newId } from '../ids'
import { grantStateOf, grantsInForce, instanceOn, macsOf, toWechatComputer, usableAccountOn } from './accounts'
import type { WechatInstance } from './records'

const instanceAt = (call: Call) => recordOf(call, call.db.wechatInstances, 'Account')
const stateAt = (call: Call) =>
  grantStateOf(call, found(employeeOf(call, call.company.id, call.param('agentId')), 'Employee'))
const grantsOfOthers = (call: Call, { grants }: WechatInstance) =>
  grants.filter(({ agentId }) => agentId !== call.param('agentId'))

export const wechatRoutes = [
  asManager('GET /kovra/wechat', (call): WechatAccounts => {
    const enabled = flagsOf(call, call.company.id).kovra_wechat
    return {
      enabled,
      computers: enabled ? macsOf(call, call.company.id).map((mac) => toWechatComputer(call, mac)) : [],
    }
  }),

  asManager('GET /kovra/wechat/employees/:agentId', stateAt),

  asManager('POST /kovra/wechat/instances', (call) => {
    const { db, body, company } = call
    requireFlag(call, company.id, 'kovra_wechat')
    const [computerId, accountRef, label] = [body.text('computerId'), body.text('accountRef'), body.text('label', 120)]
    const computer = found(
      macsOf(call, company.id).find(({ id }) => id === computerId),
      'Computer',
    )
    if (usableAccountOn(call, computer) !== accountRef) throw conflict('电脑上登录的账号已经变化，请刷新状态后重试。')
    const before = instanceOn(call, computer)
    // Another account is another instance, so that a page which still shows the old one can't grant it.
    const { id, grants } = before?.accountRef === accountRef ? before : { id: newId('wechat-'), grants: [] }
    if (before && before.id !== id) db.wechatInstances.remove(before)
    db.wechatInstances.put({ id, companyId: company.id, computerId, accountRef, label, grants })
  }),

  asManager('DELETE /kovra/wechat/instances/:id', (call) => {
    call.db.wechatInstances.remove(instanceAt(call))
  }),

  asManager('GET /kovra/wechat/instances/:id/grants', (call): { grants: WechatInstanceGrant[] } => ({
    grants: grantsInForce(call, instanceAt(call)).map(({ agentId, operations }) => ({ agentId, operations })),
  })),

  asManager('PUT /kovra/wechat/instances/:id/grants/:agentId', (call) => {
    requireFlag(call, call.company.id, 'kovra_wechat')
    const [instance, state] = [instanceAt(call), stateAt(call)]
    if (!state.platformEnabled) throw forbidden('平台未给这位员工开通微信。')
    if (state.instanceId !== instance.id || !state.ready) throw conflict('账号状态需要重新核对。')
    const [asked, chatRefs] = [new Set(call.body.texts('operations')), [...new Set(call.body.texts('chatRefs'))]]
    const operations = state.eligibleOperations.filter((each) => asked.has(each))
    if (asked.size === 0 || operations.length < asked.size) throw invalid('请选择岗位允许的操作。')
    if (chatRefs.length === 0 || !chatRefs.every((each) => state.chats.some(({ ref }) => ref === each)))
      throw invalid('请选择当前账号的会话。')
    const grants = [...grantsOfOthers(call, instance), { agentId: call.param('agentId'), operations, chatRefs }]
    call.db.wechatInstances.update(instance, { grants })
  }),

  asManager('DELETE /kovra/wechat/instances/:id/grants/:agentId', (call) => {
    const instance = instanceAt(call)
    call.db.wechatInstances.update(instance, { grants: grantsOfOthers(call, instance) })
  }),
]
