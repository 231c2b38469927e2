export default {
  'role.owner': ['Owner', '所有者'],
  'role.admin': ['Admin', '管理员'],
  'role.member': ['Member', '成员'],
} as const
