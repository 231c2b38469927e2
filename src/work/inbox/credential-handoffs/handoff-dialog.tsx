import { useTranslate } from '@/core/i18n'
import { refreshTodoBadges } from '@/core/stores/badges'
import { useCredentialHandoff } from '@/core/stores/credential-handoff'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { LoadFailed, Skeleton } from '@/ui/states'
import { HandoffCard } from './handoff-card'

export function HandoffDialog({ id, onClose }: { id: string; onClose(): void }) {
  const t = useTranslate()
  const { card, error, onChanged } = useCredentialHandoff(id)
  return (
    <ModalDialog title={t('handoff.dialogTitle')} width={520} onClose={onClose}>
      {card ? (
        <HandoffCard
          card={card}
          startOpen
          onChanged={(changed) => {
            onChanged(changed)
            refreshTodoBadges()
          }}
        />
      ) : error ? (
        <LoadFailed error={error} onRetry={onChanged} />
      ) : (
        <Skeleton />
      )}
    </ModalDialog>
  )
}
