import { useState } from 'react'
import { api } from '@/core/api'
import type { Invitation, InvitationInput } from '@/core/api/company/companies'
import { writeClipboardText } from '@/core/device/clipboard'
import { useResource } from '@/core/resource'
import { useRequest } from '@/ui/use-request'

export type Invitations = ReturnType<typeof useInvitations>

/** A company's invitations, read again after every change, and the one that was made last. */
export function useInvitations(companyId: string, sendEmail: boolean) {
  const list = useResource(`invitations:${companyId}`, () => api.listInvitations(companyId))
  const [created, setCreated] = useState<Invitation | null>(null)
  const [reissuingId, setReissuingId] = useState<string | null>(null)
  // Apart from the list's own failure, or the reload that follows would wipe it out.
  const change = useRequest()

  async function create(input: InvitationInput): Promise<Invitation> {
    const invitation = await api.createInvitation(companyId, input)
    setCreated(invitation)
    return invitation
  }

  async function reissueInvite({ id, email, role, note }: Invitation) {
    if (!email || reissuingId) return
    setReissuingId(id)
    await change.run(async () => {
      await api.revokeInvitation(companyId, id)
      const { url } = await create({ email, role: role === 'admin' ? role : 'member', note: note ?? null, sendEmail })
      if (url) writeClipboardText(url).catch(() => {})
    })
    // Until then the list offers to replace the old invitation once more.
    await list.reload()
    setReissuingId(null)
  }

  return {
    list,
    changeError: change.error,
    created,
    reissuingId,
    forgetCreated: () => setCreated(null),
    create: (input: InvitationInput) => create(input).then(list.reload),
    revoke: ({ id }: Invitation) => change.run(() => api.revokeInvitation(companyId, id).then(list.reload)),
    reissueInvite,
  }
}
