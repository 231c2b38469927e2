// The least that a chat can be, on the same libraries and the same server: what this machine makes of it is the
// floor under every figure.
import { type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { createRoot } from 'react-dom/client'
import { Virtualizer, type VirtualizerHandle } from 'virtua'
import { Board } from './board'

interface Line {
  id: string
  authorId: string
  body: string
  sequence?: number
  attachment?: { name: string; url: string }
}

const headers = {
  authorization: `Bearer ${localStorage.getItem('mirvox.auth.token')}`,
  'x-company-id': localStorage.getItem('mirvox.auth.company') ?? '',
  'content-type': 'application/json',
}

const call = (path: string, body?: object) =>
  fetch(`/api${path}`, { headers, ...(body && { method: 'POST', body: JSON.stringify(body) }) }).then((answer) =>
    answer.json(),
  )

const held = new Map<string, Line[]>()
const events = new EventTarget()

void call('/auth/ws-ticket', {}).then(({ ticket }) => {
  new WebSocket(`/ws?t=${ticket}`).onmessage = ({ data }) => {
    const event = JSON.parse(data)
    events.dispatchEvent(new MessageEvent(event.conversationId, { data: event }))
  }
})

function withLine(lines: Line[], line: Line, grows = false): Line[] {
  const index = lines.findLastIndex(({ id }) => id === line.id)
  if (index < 0) return [...lines, line]
  return lines.with(index, { ...line, body: (grows ? lines[index]?.body : '') + line.body })
}

const SheetButton = ({ name, url }: { name: string; url: string }) => (
  <button type="button" onClick={async () => (await import('./sheet')).showSheet(url)}>
    {name}
  </button>
)

function Chat({ id }: { id: string }) {
  const path = `/conversations/${id}/messages`
  const [lines, setLines] = useState(held.get(id) ?? [])
  const view = useRef<VirtualizerHandle>(null)
  const seen = useRef({ first: lines[0], loading: false }).current
  const last = lines.at(-1)

  useLayoutEffect(() => {
    held.set(id, lines)
    seen.first = lines[0]
    seen.loading = false
  })
  useLayoutEffect(() => {
    if (last) view.current?.scrollToIndex(Number.MAX_SAFE_INTEGER, { align: 'end' })
  }, [last])
  useEffect(() => {
    if (!held.get(id)?.length)
      void call(`${path}?limit=80`).then((page) =>
        setLines((now) => now.reduce((all, line) => withLine(all, line), page)),
      )
    function hear(event: Event) {
      const { message, messageId, authorId, delta } = (event as MessageEvent).data
      if (message) setLines((now) => withLine(now, { ...message, id: message.clientId ?? message.id }))
      if (delta) setLines((now) => withLine(now, { id: messageId, authorId, body: delta }, true))
    }
    events.addEventListener(id, hear)
    return () => events.removeEventListener(id, hear)
  }, [id, path])

  function loadOlder(offset: number) {
    if (offset > 800 || seen.loading || lines[0]?.sequence === 1) return
    seen.loading = true
    void call(`${path}?limit=80&before=${lines[0]?.sequence}`).then((older) => setLines((now) => [...older, ...now]))
  }

  function send(event: KeyboardEvent) {
    if (event.key !== 'Enter') return
    event.preventDefault()
    const line = { id: crypto.randomUUID(), authorId: 'me', body: event.currentTarget.textContent }
    event.currentTarget.replaceChildren()
    setLines([...lines, line])
    void call(path, { body: line.body, clientId: line.id })
  }

  return (
    <>
      <div role="log" data-beginning={lines[0]?.sequence === 1 || undefined}>
        <Virtualizer
          ref={view}
          data={lines}
          itemSize={96}
          bufferSize={800}
          shift={!!seen.first && seen.first !== lines[0]}
          onScroll={loadOlder}
        >
          {(line) => (
            <article key={line.id}>
              <b>{line.authorId}</b>
              {line.body}
              {line.attachment && <SheetButton {...line.attachment} />}
            </article>
          )}
        </Virtualizer>
      </div>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it is editable */}
      <div className="rich-input" contentEditable onKeyDown={send} />
    </>
  )
}

async function showNewestDocument() {
  const [{ showDocument }, { ticket }, { documents }] = await Promise.all([
    import('./editor'),
    call('/auth/ws-ticket', {}),
    call('/documents'),
  ])
  showDocument(ticket, documents[0].id)
}

function BarePage() {
  const [list, setList] = useState<{ id: string; title: string }[]>([])
  const [openId, setOpenId] = useState('')
  useEffect(() => void call('/conversations').then(setList), [])
  return (
    <>
      <nav>
        <button type="button">Chats</button>
        <button type="button" onClick={showNewestDocument}>
          Docs
        </button>
        {location.search === '?desktop' && (
          <button type="button" onClick={async () => (await import('./desktop')).showDesktop(call)}>
            Remote Desktop
          </button>
        )}
        {list.map(({ id, title }) => (
          <button key={id} type="button" data-stop={id} onClick={() => setOpenId(id)}>
            {title}
          </button>
        ))}
      </nav>
      {openId && <Chat key={openId} id={openId} />}
    </>
  )
}

createRoot(document.getElementById('root') as HTMLElement).render(
  location.search === '?board' ? <Board load={() => call('/boards/board-large')} /> : <BarePage />,
)
