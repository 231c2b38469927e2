export default {
  'agentEditor.managedTitle': ['Model access: platform managed', '模型来源：平台托管'],
  'agentEditor.managedBody': ['??', '??'],
  'agentEditor.managedDropped': ['??', '??'],
} as const
