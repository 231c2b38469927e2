export default {
  'join.title': ['Add {name} to a project', '把 {name} 加入项目'],
  'join.project': ['Project', '项目'],
  'join.conversation': ['Chat', '群聊'],
  'join.noConversations': ['You are not in any chat of this project. Start one with {name}.', '你还不在这个项目的任何群聊里，可以和 {name} 新建一个。'],
  'join.newConversation': ['Start a project chat', '新建项目群聊'],
  'join.submit': ['Add', '加入'],
  'join.already': ['{name} is already in this chat.', '{name} 已经在这个群里了。'],
  'join.done': ['{name} joined the chat.', '{name} 已加入群聊。'],
  'join.noProjects': ['No active projects.', '没有进行中的项目。'],
} as const
