export default {
  'whispers.title': ['Whispers', '??'],
  'whispers.subtitle': ['channels you can peek into', '??'],
  'whispers.empty': ['Send a message in a group to nudge an agent to whisper.', '??'],
  'whispers.noWhispers': ['??', '??'],
  'whispers.noWhispersBody': ['??', '??'],
  'whispers.privateThread': ['private thread', '??'],
  'whispers.andOneMore': ['{a}, {b} & 1 more', '?? {a} {b}'],
  'whispers.andNMore': ['{a}, {b} & {n} more', '{a}、{b} 等 {n} 人'],
} as const
