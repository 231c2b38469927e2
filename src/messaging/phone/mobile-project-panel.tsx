import { useTranslate } from '@/core/i18n'
import { useApp } from '@/core/stores/app'
import { ProjectPanel } from '../project/project-chat-panel'
import { MobileProfileHeader } from './phone-header'
import { useOpenConversation } from './use-open-conversation'
import './mobile-project-panel.css'

export function MobileProjectPanel() {
  const t = useTranslate()
  const projectId = useOpenConversation()?.projectId
  return (
    <div className="kv-phone">
      <MobileProfileHeader title={t('chatp.show')} onBack={() => useApp.getState().pushMobileStack('chat')} />
      {projectId && <ProjectPanel key={projectId} projectId={projectId} />}
    </div>
  )
}
