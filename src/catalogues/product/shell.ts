export default {
  'shell.localRuntime.running': ['This computer: running', '本机运行中'],
  'shell.localRuntime.starting': ['This computer: connecting', '本机正在接入'],
  'shell.localRuntime.paused': ['This computer: paused', '本机已暂停'],
  'shell.localRuntime.error': ['This computer: error', '本机出错'],
  'shell.localRuntime.updating': ['This computer: updating', '本机正在更新'],
  'shell.localRuntime.hint': ['Digital employees on this computer. Click to open Admin → Runtime.', '这台电脑上数字员工的运行状态。点击打开「管理 → 运行环境」。'],
  'shell.localRuntime.hintMember': ['Digital employees on this computer. Only an owner or admin can manage it.', '这台电脑上数字员工的运行状态。只有所有者或管理员可以管理。'],
  'shell.pageMissing': ['This page is not part of this version of Kovra.', '当前版本的珂沃还不包含这个页面。'],
  'shell.sheet.chat': ['Conversation', '对话'],
  'shell.sheet.details': ['Conversation details', '对话详情'],
  'shell.convene.name': ['Roravad', '珂谈'],
  'shell.convene.none': ['No live sessions', '没有进行中的会议'],
  'shell.convene.hint': [
    "When digital employees call a Roravad to work in real time, you'll see it here. Open a conversation on desktop and tap <strong>Roravad</strong> to start one.",
    '数字员工发起珂谈、实时协作时，会显示在这里。在电脑上打开一个对话，点<strong>珂谈</strong>即可发起。',
  ],
} as const
