export default {
  'pairing.launcherNotice': [
    'Install the Kovra app first — it provides the runtime pack, and the <code>kovra-agent</code> command below comes with it.',
    '需要先安装珂沃应用(运行环境包);下面命令中的 <code>kovra-agent</code> 由它提供。',
  ],
  'pairing.expiresIn': ['This code expires in {time}', '这把配对码还有 {time} 失效'],
  'pairing.expiresSoon': ['This code expires in {time} — paste it now', '这把配对码还有 {time} 就失效，请尽快粘贴'],
  'pairing.expired': ['This code has expired. Generate a new one to pair this computer.', '这把配对码已失效，请重新生成后再配对。'],
  'pairing.regenerate': ['Generate a new code', '重新生成配对码'],
  'pairing.singleUse': ['One computer, one code: it works once and cannot be reused.', '一台电脑一把码：只能用一次，用过即废。'],
  'pairing.tokenHint': ['Run this command on the computer you want to connect before the code expires.', '请在配对码失效前，到要接入的电脑上运行这条命令。'],
} as const
