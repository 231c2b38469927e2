export default {
  'poll.title': ['New poll', '发起投票'],
  'poll.cancelAria': ['Cancel poll', '取消发起投票'],
  'poll.questionPh': ['Ask the room a question…', '想问大家什么？'],
  'poll.removeOptAria': ['Remove option', '删除选项'],
  'poll.failedToCreate': ['failed to create poll', '投票创建失败，请重试'],
} as const
