export default {
  'whisper.observerMode': ['Observer mode', '??'],
  'whisper.observerHint': ['silent peek — inject to step in', '??'],
  'whisper.nAgents': ['{n} agents', '?? {n}'],
  'whisper.privateThread': ['private thread', '??'],
  'whisper.startedAt': ['started {time}', '?? {time}'],
  'whisper.openedAt': ['opened {time}', '?? {time}'],
  'whisper.noMessages': ['no messages yet', '??'],
  'whisper.injectPrompt': ['Inject a thought — they’ll see it as if you’d been listening…', '??'],
} as const
