export default {
  'purpose.title': ['What is this computer for?', '这台电脑用来做什么？'],
  'purpose.hostLater': ['This computer can run digital employees too. Sign in, then set it up on the “This computer” page.', '这台电脑也能运行数字员工。登录后，到「这台电脑」页面设置即可。'],
  'purpose.handedOver': ['This computer has been handed over. The employee now works in the Windows account {user}.', '这台电脑已交给数字员工，它现在在 Windows 账号 {user} 里工作。'],
  'purpose.subtitle': ['Choose one and Kovra sets itself up to match.', '选一种用途，珂沃会做好相应的设置。'],
  'purpose.workspace': ['For my own work', '我自己用'],
  'purpose.workspaceBody': ['Sign in to chat with colleagues and digital employees, assign work and see results.', '登录后和同事、数字员工沟通，交办工作，查看成果。'],
  'purpose.host': ['Dedicated to digital employees', '给数字员工专用'],
  'purpose.hostBody': [
    'Leave this Mac on for digital employees to work on. It connects with a pairing code; nobody has to sign in.',
    '让这台 Mac 保持开机，专供数字员工工作。用配对码接入，不需要登录。',
  ],
  'purpose.hostBodyLinux': [
    'Leave this Linux computer on for digital employees to work on. It connects with a pairing code; nobody has to sign in.',
    '让这台 Linux 电脑保持开机，专供数字员工工作。用配对码接入，不需要登录。',
  ],
  'purpose.hostBodyWin': [
    'Leave this Windows computer on for digital employees to work on. It connects with a pairing code; nobody has to sign in.',
    '让这台 Windows 电脑保持开机，专供数字员工工作。用配对码接入，不需要登录。',
  ],
  'purpose.changeLater': ['You can change this later.', '之后可以随时更改。'],
} as const
