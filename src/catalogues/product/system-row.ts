export default {
  'systemRow.joined': ['joined the group', '加入了群聊'],
  'systemRow.left': ['left the group', '退出了群聊'],
  'systemRow.updated': ['updated the group', '更新了群聊信息'],
  'systemRow.removedBy': ['removed', '将'],
  'systemRow.removed': ['from the group', '移出了群聊'],
  'systemRow.wasRemoved': ['was removed from the group', '被移出了群聊'],
  'systemRow.previewJoined': ['{subject} joined the group', '{subject} 加入了群聊'],
  'systemRow.previewAdded': ['{actor} added {subject} to the group', '{actor} 把 {subject} 拉进了群聊'],
  'systemRow.previewLeft': ['{subject} left the group', '{subject} 退出了群聊'],
  'systemRow.previewRemovedBy': ['{actor} removed {subject} from the group', '{actor} 将 {subject} 移出了群聊'],
  'systemRow.previewRemoved': ['{subject} was removed from the group', '{subject} 被移出了群聊'],
  'systemRow.previewOther': ['{subject} updated the group', '{subject} 更新了群聊信息'],
} as const
