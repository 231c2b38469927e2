export default {
  'header.search': ['Search work, projects, knowledge or people…', '搜索工作、项目、知识或人员…'],
  'header.searchEmpty': ['No matches', '没有匹配的结果'],
  'header.searchPeople': ['People', '人员'],
  'header.searchChats': ['Chats', '对话'],
  'header.searchMessages': ['Messages', '消息'],
} as const
