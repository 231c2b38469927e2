export default {
  'company.invitePeoplePrefix': ['Invite people to ', '邀请别人加入 '],
  'company.workspaceNamePh': ['Workspace name', '企业名称'],
  'company.switchWorkspace': ['Switch workspace', '切换企业'],
  'company.createNew': ['Create new workspace', '新建企业'],
  'company.noWorkspace': ['no workspace', '未加入企业'],
  'company.createBtn': ['Create', '创建'],
  'company.workspaceSettings': ['Workspace settings', '企业设置'],
} as const
