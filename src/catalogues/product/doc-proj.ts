export default {
  'docProj.label': ['Project', '项目'],
  'docProj.none': ['No project', '不归入项目'],
  'docProj.archived': ['{name} (archived)', '{name}（已归档）'],
  'docProj.failed': ['Not changed: {error}', '没能修改：{error}'],
} as const
