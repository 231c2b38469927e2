import './launchers.css'
import { useState } from 'react'
import type { ComputerAgent } from '@/core/chat/conversation-agents'
import { useTranslate } from '@/core/i18n'
import { type ComputerPanelTab, useComputerPanel } from '@/core/stores/computer-panel'
import { Button, IconButton } from '@/ui/button'
import { IconMonitor } from '@/ui/icons'
import { ModalDialog } from '@/ui/layers/modal-dialog'
import { preloadDesktop } from '../preload-desktop'
import { saveWorkspaceTab } from '../workspace-tab'
import { useReachableAgents } from './reachable-agents'
import { useWorkbenchEntries, WorkbenchLauncher } from './workbench-launcher'

const openComputer = ({ id: agentId, computerId, name }: ComputerAgent, initialTab: ComputerPanelTab) =>
  useComputerPanel.getState().open({ computerId, agentId, name, initialTab })

/** In the head of a chat on the phone: the way to the computer of each employee in it. */
export function GroupWorkbenchLauncher({ conversationId }: { conversationId: string }) {
  const t = useTranslate()
  const { agents } = useReachableAgents(conversationId)
  const entries = useWorkbenchEntries()
  const [choosing, setChoosing] = useState(false)
  const [first] = agents
  if (!first) return null
  if (agents.length === 1) return <WorkbenchLauncher variant="icon" onOpen={(tab) => openComputer(first, tab)} />

  function choose(agent: ComputerAgent, tab: ComputerPanelTab) {
    setChoosing(false)
    saveWorkspaceTab(tab)
    if (tab === 'desktop') preloadDesktop()
    openComputer(agent, tab)
  }

  return (
    <>
      <IconButton label={t('aiSession.launcherGroup')} onClick={() => setChoosing(true)}>
        <IconMonitor />
      </IconButton>
      {choosing && (
        <ModalDialog title={t('aiSession.launcherGroup')} onClose={() => setChoosing(false)}>
          {agents.map((agent) => (
            <section key={agent.id} aria-label={agent.name} className="kv-workbenches">
              <h3>
                <IconMonitor />
                {agent.name}
              </h3>
              {entries.map(({ tab, label, Icon }) => (
                <Button key={tab} icon={<Icon />} onClick={() => choose(agent, tab)}>
                  {t(label)}
                </Button>
              ))}
            </section>
          ))}
        </ModalDialog>
      )}
    </>
  )
}
