export default {
  'systemRow.joined': ['joined the group', '??'],
  'systemRow.left': ['left the group', '??'],
  'systemRow.updated': ['updated the group', '??'],
  'systemRow.removedBy': ['removed', '将'],
  'systemRow.removed': ['from the group', '移出了群聊'],
  'systemRow.wasRemoved': ['was removed from the group', '??'],
  'systemRow.previewJoined': ['?? {subject}', '?? {subject}'],
  'systemRow.previewAdded': ['{actor} added {subject} to the group', '{actor} 把 {subject} 拉进了群聊'],
  'systemRow.previewLeft': ['?? {subject}', '?? {subject}'],
  'systemRow.previewRemovedBy': ['?? {actor} {subject}', '?? {actor} {subject}'],
  'systemRow.previewRemoved': ['?? {subject}', '?? {subject}'],
  'systemRow.previewOther': ['?? {subject}', '?? {subject}'],
} as const
