export default {
  'opsAccess.platformAdmin': ['Platform admin', '平台管理员'],
  'opsAccess.standard': ['Standard user', '普通用户'],
  'opsAccess.details': ['Details of {name} ({email})', '{name}（{email}）的详情'],
  'opsAccess.grant': ['Grant platform admin access', '授予平台管理员权限'],
  'opsAccess.revoke': ['Revoke platform admin access', '撤销平台管理员权限'],
  'opsAccess.grantScope': [
    '{name} ({email}) will be able to open the platform console and manage every company and account on the platform.',
    '{name}（{email}）将可以进入平台控制台，管理平台上的所有企业和账号。',
  ],
  'opsAccess.revokeScope': [
    '{name} ({email}) will no longer be able to open the platform console. Their account and their roles in companies stay as they are.',
    '{name}（{email}）将不能再进入平台控制台，账号本身和在各企业里的角色不受影响。',
  ],
} as const
