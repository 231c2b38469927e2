export default {
  'onboard.title': ['??', '??'],
  'onboard.body': ['??', '??'],
  'onboard.cmdIntro': ['??', '??'],
  'onboard.generating': ['??', '??'],
  'onboard.addComputer': ['??', '??'],
  'onboard.runThis': ['??', '??'],
  'onboard.tokenHint': [
    'This workspace code adds computers and stays valid until rotated. Each paired computer has a separate reconnect code; rotating the workspace code does not disconnect it.',
    '这是用于添加计算机的工作区配对码，除非轮换，否则一直有效。每台已配对计算机都有独立的重连码；轮换工作区码不会让它断线。',
  ],
  'onboard.background': ['??', '??'],
  'onboard.backgroundDetail': ['??', '??'],
  'onboard.copy': ['??', '??'],
  'onboard.copied': ['??', '??'],
  'onboard.copyFailed': ['??', '??'],
  'onboard.waiting': ['??', '??'],
} as const
