export default {
  'docProj.label': ['Project', '??'],
  'docProj.none': ['No project', '??'],
  'docProj.archived': ['{name} (archived)', '{name}（已归档）'],
  'docProj.failed': ['Not changed: {error}', '?? {error}'],
} as const
