import type { VmAdminEntry } from '@/core/api/computers/vm-admin'
import { lookUp } from '@/core/rules/values'
import { errorCode } from '@/core/transport/api-error'

const VmAdminCredentialStates = {
  pending: '等待宿主设置',
  error: '设置未完成',
  ready: '已可用',
  superseded: '已更换',
  revoked: '已撤销',
}

const VmAdminApplyErrors = {
  account_conflict: '账号已存在，请换一个独立账号。',
  apply_failed: '安装失败，宿主会重试。',
  verify_failed: '账号验证未通过，宿主会重试。',
}

export const VmAdminErrorMessages = {
  invalid_vm_admin_settings:
    '账号须为 3–31 位小写字母、数字或连字符，并以字母开头；不能使用 root、admin 或 kovra 等保留账号。密码须为 12–128 字节且不能包含控制字符。',
  vm_admin_disabled: '这家企业尚未开启 Mac 虚拟机管理员功能。',
  vm_admin_host_unsupported: '请先升级宿主电脑的运行环境，再设置管理员。',
  vm_admin_not_ready: '管理员账号还未确认可用，请等待宿主完成设置。',
  vm_admin_pending: '已有设置操作等待宿主确认，请稍后刷新状态。',
  vm_admin_username_locked: '这台虚拟机的管理员账号已固定，只能重设密码。',
  vm_admin_not_running: '请先启动虚拟机，再等待宿主设置账号。',
  vm_admin_stale: '管理员账号状态已经改变，请刷新后重试。',
}

export const vmAdminErrorText = (error: unknown) =>
  lookUp(VmAdminErrorMessages, errorCode(error)) ?? '操作未完成，请刷新状态后重试。'

export const accountText = ({ credential }: VmAdminEntry) =>
  credential
    ? `${credential.username} · ${lookUp(VmAdminCredentialStates, credential.state) ?? '等待确认'}`
    : '尚未设置独立管理员'

/** What stands between the VM and a usable account. */
export function obstaclesOf({ supported, hostReachable, desiredState, canReplaceConflict, credential }: VmAdminEntry) {
  const changedBehindUs = credential?.errorCode === 'account_conflict' && !canReplaceConflict
  return [
    !supported && VmAdminErrorMessages.vm_admin_host_unsupported,
    !hostReachable && '宿主电脑未在线，设置将在重新连接后继续。',
    desiredState === 'stopped' && '虚拟机已停止，启动后才会设置管理员。',
    changedBehindUs ? '管理员账号记录已改变，请联系平台核查。' : lookUp(VmAdminApplyErrors, credential?.errorCode),
  ].filter((text) => typeof text === 'string')
}
