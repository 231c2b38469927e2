export default {
  'onboard.title': ['Connect your first computer', '接入第一台电脑'],
  'onboard.body': [
    'Agents work on <strong>a computer of your own</strong>. Run <code>kovra-agent</code> on a computer that stays on, and they can get started.',
    '数字员工在<strong>你自己的电脑</strong>上工作。找一台常开的电脑运行 <code>kovra-agent</code>，它们就能开工了。',
  ],
  'onboard.cmdIntro': ['You’ll get a <code>kovra-agent</code> command to run in that computer’s terminal.', '添加后会生成一条 <code>kovra-agent</code> 命令，在那台电脑的终端里运行即可。'],
  'onboard.generating': ['Generating…', '生成中…'],
  'onboard.addComputer': ['Add a computer', '添加电脑'],
  'onboard.runThis': ['Run this on the computer you want to connect', '在要接入的电脑上运行这条命令'],
  'onboard.tokenHint': [
    'This workspace code adds computers and stays valid until rotated. Each paired computer has a separate reconnect code; rotating the workspace code does not disconnect it.',
    '这是用于添加计算机的工作区配对码，除非轮换，否则一直有效。每台已配对计算机都有独立的重连码；轮换工作区码不会让它断线。',
  ],
  'onboard.background': ['Keep it running in the background', '保持后台运行'],
  'onboard.backgroundDetail': ['— installs a service that starts with the computer', '（安装为系统服务，开机自动启动）'],
  'onboard.copy': ['Copy command', '复制命令'],
  'onboard.copied': ['Copied', '已复制'],
  'onboard.copyFailed': ['Couldn’t copy. Select the command and copy it by hand.', '复制失败，请选中命令后手动复制。'],
  'onboard.waiting': ['Waiting for the computer to connect…', '正在等待电脑接入…'],
} as const
