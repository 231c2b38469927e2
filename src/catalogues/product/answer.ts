export default {
  'answer.placeholder': ['Write your answer…', '??'],
  'answer.send': ['Send answer', '??'],
  'answer.sending': ['Sending…', '??'],
  'answer.sent': ['Answered; the digital employee carries on.', '??'],
  'answer.failed': ['Not sent: {reason}', '?? {reason}'],
  'answer.tooLong': ['An answer can be at most {max} characters.', '回答最多 {max} 字。'],
  'answer.hint.card': ['Your answer is posted in your name as a comment on the work card; the digital employee carries on once it has it.', '??'],
  'answer.hint.chat': ['Your answer is sent in your name to your chat with it, quoting this question; the digital employee carries on once it has it.', '??'],
  'answer.err.question_not_pending': ['This question has already been answered, or the work no longer waits for an answer.', '??'],
  'answer.err.question_answer_not_allowed': ['This question was not sent to you; an answer from here would not reach it.', '这个问题没有发给你，你在这里的回答它收不到。'],
  'answer.err.answer_required': ['Write an answer before sending.', '??'],
  'answer.err.answer_too_long': ['That answer is too long: at most 8000 characters.', '回答太长了，最多 8000 字。'],
} as const
