export default {
  'grp.readOnly.own': [
    'This group is archived and read-only: the history stays, no new messages, and employees are not woken.',
    '这个群已归档，只读：可以查看历史，不能再发消息，数字员工也不会被唤醒。',
  ],
  'grp.readOnly.ownSystem': [
    'No people were left, so the group was archived: the history stays, no new messages, and employees are not woken.',
    '群里已经没有真人，系统把它归档了：可以查看历史，不能再发消息，数字员工也不会被唤醒。',
  ],
  'grp.readOnly.project': ['Its project “{name}” is archived, so this group is read-only. Restore the project to continue.', '所属项目「{name}」已归档，这个群只读。恢复项目后可以继续。'],
  'grp.restore': ['Restore group', '恢复群聊'],
  'grp.restoring': ['Restoring…', '恢复中…'],
  'grp.archive': ['Archive group', '归档群聊'],
  'grp.archiveConfirm': [
    'Archive “{title}”? It becomes read-only and employees are no longer woken; the history stays, and its owner or a company admin can restore it any time.',
    '归档「{title}」？归档后群聊只读，数字员工不再被唤醒；历史消息会保留，群主或企业管理员随时可以恢复。',
  ],
  'grp.owner': ['Owner', '群主'],
  'grp.ownerNone': ['This group has no owner; the company owners and admins look after it.', '这个群没有群主，由企业所有者和管理员代为管理。'],
  'grp.kick': ['Remove from group', '移出群聊'],
  'grp.kickConfirm': ['Remove {name} from “{title}”? They will no longer see this group.', '把 {name} 移出「{title}」？对方将看不到这个群。'],
  'grp.makeOwner': ['Make owner', '设为群主'],
  'grp.transferConfirm': ['Hand “{title}” to {name}? You will no longer own it.', '把「{title}」转给 {name}？之后你将不再是群主。'],
} as const
