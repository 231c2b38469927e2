export default {
  'opsAccess.platformAdmin': ['Platform admin', '平台管理员'],
  'opsAccess.standard': ['Standard user', '普通用户'],
  'opsAccess.details': ['Account details for {name} ({email})', '查看 {name}（{email}）的账号详情'],
  'opsAccess.grant': ['Grant platform admin access', '授予平台管理员权限'],
  'opsAccess.revoke': ['Revoke platform admin access', '撤销平台管理员权限'],
  'opsAccess.grantScope': [
    '{name} ({email}) will be able to manage user accounts and configure services across all companies on the platform.',
    '{name}（{email}）将能管理平台用户账号，并为所有企业配置服务。',
  ],
  'opsAccess.revokeScope': [
    '{name} ({email}) will lose access to the platform console and its operations across all companies.',
    '{name}（{email}）将无法进入平台运营后台，也将失去对所有企业的平台管理权限。',
  ],
} as const
