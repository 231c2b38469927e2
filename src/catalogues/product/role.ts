export default {
  'role.owner': ['Owner', '所有者'],
  'role.admin': ['??', '??'],
  'role.member': ['??', '??'],
} as const
