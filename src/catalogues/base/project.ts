export default {
  'project.showArchived': ['Show archived projects', '??'],
  'project.archivedLabel': ['Archived', '??'],
} as const
