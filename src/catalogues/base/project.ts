export default {
  'project.showArchived': ['Show archived projects', '显示已归档的项目'],
  'project.archivedLabel': ['Archived', '已归档'],
} as const
