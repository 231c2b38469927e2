export default {
  'company.invitePeoplePrefix': ['Invite people to ', '邀请别人加入 '],
  'company.workspaceNamePh': ['Workspace name', '??'],
  'company.switchWorkspace': ['Switch workspace', '??'],
  'company.createNew': ['Create new workspace', '??'],
  'company.noWorkspace': ['??', '??'],
  'company.createBtn': ['Create', '??'],
  'company.workspaceSettings': ['Workspace settings', '??'],
} as const
