import type { VmAdminSettings } from '../../api/computers/vm-admin'

export const DEFAULT_VM_ADMIN_NAME = 'kovra-admin'
/** For a field's `pattern`. */
export const VM_ADMIN_NAME_PATTERN = '[a-z][a-z0-9\\-]{2,30}'
export const VM_ADMIN_PASSWORD_BYTES = { min: 12, max: 128 }

const RESERVED_NAMES = ['root', 'admin', 'kovra', 'daemon', 'nobody', 'guest']

export function areValidVmAdminSettings({ username, password }: VmAdminSettings): boolean {
  if (!new RegExp(`^${VM_ADMIN_NAME_PATTERN}$`).test(username) || RESERVED_NAMES.includes(username)) return false
  if (password === undefined) return true
  const bytes = new TextEncoder().encode(password).length
  return bytes >= VM_ADMIN_PASSWORD_BYTES.min && bytes <= VM_ADMIN_PASSWORD_BYTES.max && !/\p{Cc}/u.test(password)
}
