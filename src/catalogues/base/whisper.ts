export default {
  'whisper.observerMode': ['Observer mode', '旁观模式'],
  'whisper.observerHint': ['silent peek — inject to step in', '只能旁观，数字员工看不到你'],
  'whisper.nAgents': ['{n} agents', '{n} 位数字员工'],
  'whisper.privateThread': ['private thread', '私聊'],
  'whisper.startedAt': ['started {time}', '{time} 开始'],
  'whisper.openedAt': ['opened {time}', '{time} 发起'],
  'whisper.noMessages': ['no messages yet', '还没有消息'],
  'whisper.injectPrompt': ['Inject a thought — they’ll see it as if you’d been listening…', '数字员工私聊只能旁观，有话请在群里或私信里说'],
} as const
