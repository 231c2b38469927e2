import { useState } from 'react'
import type { Participant } from '@/core/chat/participant'
import { hapticLight } from '@/core/device/haptics'
import { useBaseTranslate } from '@/core/i18n'
import { MOBILE_INFO_STATUS_KEYS } from '@/core/rules/chat/presence'
import { useUserId } from '@/core/session/session'
import { useApp } from '@/core/stores/app'
import { useParticipants } from '@/core/stores/participants'
import { Button } from '@/ui/button'
import { IconMail, IconMessage, IconUser } from '@/ui/icons'
import { EmptyState } from '@/ui/states'
import { Pressable } from '@/ui/touch/pressable'
import { useCopy } from '@/ui/use-copy'
import { useDirectChat } from '../page/panels/use-direct-chat'
import { MobileProfileHeader } from './phone-header'
import { ParticipantHero, ProfileSection, ToolsAndBiography } from './profile-parts'

const close = () => useApp.getState().closeAgentInfo()

export function MobileParticipantProfile() {
  const t = useBaseTranslate()
  // Read once: the shell draws a new profile for each person, and this one must outlast its closing as it slides out.
  const [id] = useState(() => useApp.getState().infoAgentId)
  const participant = useParticipants(({ byId }) => (id ? byId[id] : undefined))
  const isOwn = useUserId() === id
  return (
    <div className="kv-phone kv-phone-sheet">
      <MobileProfileHeader title={(!isOwn && participant?.name) || t('mpinfo.profileTitle')} onBack={close} />
      {participant && (isOwn ? <OwnProfile /> : <Profile participant={participant} />)}
    </div>
  )
}

function OwnProfile() {
  const t = useBaseTranslate()
  const [before, after] = t('mpinfo.itsYou', { me: '\n' }).split('\n')
  return (
    <EmptyState className="m-auto" icon={<IconUser />}>
      {before}
      <strong>{t('nav.me')}</strong>
      {after}
    </EmptyState>
  )
}

function Profile({ participant }: { participant: Participant }) {
  const t = useBaseTranslate()
  const { id, kind, name, role, email } = participant
  const { opening, open } = useDirectChat(id, close)
  return (
    <div className="kv-phone-page kv-scroll">
      <ParticipantHero
        participant={participant}
        size={88}
        role={role || t(kind === 'agent' ? 'common.agent' : 'mpinfo.humanTeammate')}
        statusKeys={MOBILE_INFO_STATUS_KEYS}
        otherStatus={t('mpinfo.statusIdle')}
      />
      <ProfileSection title={t('mpinfo.sectionActions')}>
        <Button
          variant="primary"
          size="wide"
          icon={<IconMessage />}
          busy={opening}
          onTouchStart={hapticLight}
          onClick={open}
        >
          {t(opening ? 'mpinfo.opening' : 'mpinfo.btnDM')}
        </Button>
      </ProfileSection>
      {email && (
        <ProfileSection title={t('mpinfo.sectionEmail')}>
          <AddressToCopy address={email} />
        </ProfileSection>
      )}
      {kind === 'agent' && (
        <ToolsAndBiography
          participant={participant}
          toolsTitle={t('mpinfo.toolsEnabled')}
          aboutTitle={t('mpinfo.sectionAbout', { name })}
        />
      )}
    </div>
  )
}

function AddressToCopy({ address }: { address: string }) {
  const t = useBaseTranslate()
  const { copied, copy } = useCopy(address)
  return (
    <Pressable
      className="kv-phone-line"
      title={t(copied ? 'mpinfo.emailCopiedTitle' : 'mpinfo.emailTapCopyTitle')}
      onClick={copy}
    >
      <IconMail />
      <span className="kv-cut flex-1">{address}</span>
      <small className={copied ? 'kv-text-green' : 'kv-text-blue'} aria-live="polite">
        {t(copied ? 'mpinfo.emailCopied' : 'mpinfo.emailCopy')}
      </small>
    </Pressable>
  )
}
