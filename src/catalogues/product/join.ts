export default {
  'join.title': ['?? {name}', '?? {name}'],
  'join.project': ['??', '??'],
  'join.conversation': ['??', '??'],
  'join.noConversations': ['You are not in any chat of this project. Start one with {name}.', '?? {name}'],
  'join.newConversation': ['Start a project chat', '??'],
  'join.submit': ['Add', '??'],
  'join.already': ['{name} is already in this chat.', '?? {name}'],
  'join.done': ['{name} joined the chat.', '?? {name}'],
  'join.noProjects': ['No active projects.', '??'],
} as const
