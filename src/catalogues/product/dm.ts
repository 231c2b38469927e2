export default {
  'dm.notice.split': ['This private chat runs in a session of its own, separate from the employee’s other conversations.', '这段私聊在独立的会话中进行，与这位数字员工的其他对话分开。'],
  'dm.notice.notSplit': [
    'This private chat shares a session with the employee’s other conversations, so what you say here may come up elsewhere. Leave out anything sensitive.',
    '这段私聊与这位数字员工的其他对话共用一个会话，你在这里说的内容可能在别处被提到，请不要发送敏感信息。',
  ],
  'dm.notice.dismiss': ['Got it', '知道了'],
} as const
