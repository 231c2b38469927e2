export default {
  'answer.placeholder': ['Write your answer…', '写下你的回答…'],
  'answer.send': ['Send answer', '发送回答'],
  'answer.sending': ['Sending…', '正在发送…'],
  'answer.sent': ['Answered; the digital employee carries on.', '已回答，数字员工会继续工作。'],
  'answer.failed': ['Not sent: {reason}', '没有发出：{reason}'],
  'answer.tooLong': ['An answer can be at most {max} characters.', '回答最多 {max} 字。'],
  'answer.hint.card': [
    'Your answer is posted in your name as a comment on the work card; the digital employee carries on once it has it.',
    '回答会以你的名义发表在工作卡片的评论里，数字员工收到后继续。',
  ],
  'answer.hint.chat': [
    'Your answer is sent in your name to your chat with it, quoting this question; the digital employee carries on once it has it.',
    '回答会引用这个问题，以你的名义发到你和它的私聊里，数字员工收到后继续。',
  ],
  'answer.err.question_not_pending': ['This question has already been answered, or the work no longer waits for an answer.', '这个问题已经有人回答，或这项工作不再等待回答。'],
  'answer.err.question_answer_not_allowed': ['This question was not sent to you; an answer from here would not reach it.', '这个问题没有发给你，你在这里的回答它收不到。'],
  'answer.err.answer_required': ['Write an answer before sending.', '请先写下回答再发送。'],
  'answer.err.answer_too_long': ['That answer is too long: at most 8000 characters.', '回答太长了，最多 8000 字。'],
} as const
