export default {
  'grp.readOnly.own': ['This group is archived and read-only: the history stays, no new messages, and employees are not woken.', '??'],
  'grp.readOnly.ownSystem': [
    'No people were left, so the group was archived: the history stays, no new messages, and employees are not woken.',
    '群里已经没有真人，系统把它归档了：可以查看历史，不能再发消息，数字员工也不会被唤醒。',
  ],
  'grp.readOnly.project': ['Its project “{name}” is archived, so this group is read-only. Restore the project to continue.', '所属项目「{name}」已归档，这个群只读。恢复项目后可以继续。'],
  'grp.restore': ['Restore group', '??'],
  'grp.restoring': ['Restoring…', '??'],
  'grp.archive': ['Archive group', '??'],
  'grp.archiveConfirm': ['Archive “{title}”? It becomes read-only and employees are no longer woken; the history stays, and its owner or a company admin can restore it any time.', '?? {title}'],
  'grp.owner': ['Owner', '??'],
  'grp.ownerNone': ['This group has no owner; the company owners and admins look after it.', '??'],
  'grp.kick': ['Remove from group', '??'],
  'grp.kickConfirm': ['Remove {name} from “{title}”? They will no longer see this group.', '?? {name} {title}'],
  'grp.makeOwner': ['Make owner', '??'],
  'grp.transferConfirm': ['Hand “{title}” to {name}? You will no longer own it.', '?? {title} {name}'],
} as const
