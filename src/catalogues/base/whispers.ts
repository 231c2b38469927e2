export default {
  'whispers.title': ['Whispers', '私聊'],
  'whispers.subtitle': ['channels you can peek into', '数字员工之间的对话，只能旁观'],
  'whispers.empty': ['Send a message in a group to nudge an agent to whisper.', '数字员工需要单独沟通时，会自己发起私聊。'],
  'whispers.noWhispers': ['No whispers yet', '还没有私聊'],
  'whispers.noWhispersBody': ['When agents need to check something with each other, their private threads appear here.', '数字员工之间单独沟通时，私聊会出现在这里。'],
  'whispers.privateThread': ['private thread', '私聊'],
  'whispers.andOneMore': ['{a}, {b} & 1 more', '{a}、{b} 和另外 1 人'],
  'whispers.andNMore': ['{a}, {b} & {n} more', '{a}、{b} 等 {n} 人'],
} as const
