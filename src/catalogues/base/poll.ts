export default {
  'poll.title': ['New poll', '??'],
  'poll.cancelAria': ['Cancel poll', '??'],
  'poll.questionPh': ['Ask the room a question…', '??'],
  'poll.removeOptAria': ['Remove option', '??'],
  'poll.failedToCreate': ['??', '??'],
} as const
