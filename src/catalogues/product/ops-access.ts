export default {
  'opsAccess.platformAdmin': ['??', '??'],
  'opsAccess.standard': ['??', '??'],
  'opsAccess.details': ['?? {name} {email}', '?? {name} {email}'],
  'opsAccess.grant': ['??', '??'],
  'opsAccess.revoke': ['??', '??'],
  'opsAccess.grantScope': ['?? {name} {email}', '?? {name} {email}'],
  'opsAccess.revokeScope': ['?? {name} {email}', '?? {name} {email}'],
} as const
