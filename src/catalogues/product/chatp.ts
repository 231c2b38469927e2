export default {
  'chatp.tab.detail': ['Project', '项目'],
  'chatp.tab.work': ['Work ({n})', '关联工作（{n}）'],
  'chatp.tab.knowledge': ['Knowledge', '知识'],
  'chatp.show': ['Project panel', '项目面板'],
  'chatp.hide': ['Hide project panel', '隐藏项目面板'],
  'chatp.openProject': ['Open the project', '打开项目'],
  'chatp.newWork': ['Create work', '创建工作'],
  'chatp.members': ['Members', '项目成员'],
} as const
