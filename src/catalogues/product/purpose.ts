export default {
  'purpose.title': ['??', '??'],
  'purpose.hostLater': ['??', '??'],
  'purpose.handedOver': ['?? {user}', '?? {user}'],
  'purpose.subtitle': ['??', '??'],
  'purpose.workspace': ['For my own work', '我自己用'],
  'purpose.workspaceBody': ['??', '??'],
  'purpose.host': ['Dedicated to digital employees', '给数字员工专用'],
  'purpose.hostBody': ['??', '??'],
  'purpose.hostBodyLinux': ['??', '??'],
  'purpose.hostBodyWin': ['??', '??'],
  'purpose.changeLater': ['??', '??'],
} as const
