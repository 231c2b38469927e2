import { cssVars } from '@/ui/css-vars'
import { usePaneWidth } from '@/ui/resize-handle'
import { ChatPane } from './chat-pane'
import { useSidePanel } from './panels/side-panel'
import './chat-page.css'

export function ChatPage() {
  const listWidth = usePaneWidth('sidebar:conversations', 300, { min: 240, max: 480 })
  const panel = useSidePanel()
  return (
    <div className="kv-chat-page" style={cssVars({ list: `${listWidth.width}px`, panel: panel?.width })}>
      <div className="kv-chat-list" />
      <section className="kv-talk">
        <ChatPane />
      </section>
      {panel && <div className="kv-chat-side">{panel.content}</div>}
    </div>
  )
}
