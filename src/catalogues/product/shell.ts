export default {
  'shell.localRuntime.running': ['This computer: running', '本机运行中'],
  'shell.localRuntime.starting': ['This computer: connecting', '本机正在接入'],
  'shell.localRuntime.paused': ['This computer: paused', '本机已暂停'],
  'shell.localRuntime.error': ['This computer: error', '本机出错'],
  'shell.localRuntime.updating': ['This computer: updating', '本机正在更新'],
  'shell.localRuntime.hint': ['Digital employees on this computer. Click to open Admin → Runtime.', '这台电脑上数字员工的运行状态。点击打开「管理 → 运行环境」。'],
  'shell.localRuntime.hintMember': ['Digital employees on this computer. Only an owner or admin can manage it.', '这台电脑上数字员工的运行状态。只有所有者或管理员可以管理。'],
} as const
