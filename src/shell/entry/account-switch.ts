import type { User } from '@/core/api/account/account'
import { translate } from '@/core/i18n'
import { useFileTransfers } from '@/core/stores/file-transfers'
import { askConfirmation } from '@/ui/layers/prompts'

/** With the addresses, since anyone may call themselves what they like. */
const fullName = ({ name, email }: User) => `${name} (${email})`

export const askToSwitchAccount = (current: User, offered: User): Promise<boolean> =>
  askConfirmation({
    title: translate('user.switchTitle'),
    message: translate('user.switchBody', { current: fullName(current), offered: fullName(offered) }),
    confirmLabel: translate('user.switchBtn'),
    destructive: true,
  })

/** A file on its way ends with its company: the rest of its requests would carry the next one. */
export const mayLeaveCompany = async (): Promise<boolean> =>
  Object.keys(useFileTransfers.getState().running).length === 0 ||
  askConfirmation({
    title: translate('user.leaveCompanyTitle'),
    message: translate('user.leaveCompanyBody'),
    confirmLabel: translate('user.leaveCompanyBtn'),
    destructive: true,
  })
