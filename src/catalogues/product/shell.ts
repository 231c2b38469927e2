export default {
  'shell.localRuntime.running': ['??', '??'],
  'shell.localRuntime.starting': ['??', '??'],
  'shell.localRuntime.paused': ['??', '??'],
  'shell.localRuntime.error': ['??', '??'],
  'shell.localRuntime.updating': ['??', '??'],
  'shell.localRuntime.hint': ['Digital employees on this computer. Click to open Admin → Runtime.', '??'],
  'shell.localRuntime.hintMember': ['Digital employees on this computer. Only an owner or admin can manage it.', '??'],
} as const
