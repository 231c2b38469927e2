import { useEffect, useState } from 'react'
import type { Awareness } from 'y-protocols/awareness'
import { useBaseTranslate } from '@/core/i18n'
import { userColor } from '@/core/rules/knowledge/documents'
import { fieldsOf, stringOrEmpty } from '@/core/rules/values'
import { cssVars } from '@/ui/css-vars'

const MOST_SHOWN = 6

/** The colour goes by the id, which the server has checked: a peer's own text never reaches a style. */
export function readPeer(user: unknown) {
  const { id, name } = fieldsOf(user)
  return { name: stringOrEmpty(name), color: userColor(stringOrEmpty(id)) }
}

const othersIn = (awareness: Awareness) =>
  [...awareness.getStates()]
    .filter(([clientId, { user }]) => clientId !== awareness.clientID && user)
    .map(([clientId, { user }]) => ({ clientId, ...readPeer(user) }))

export function PresenceStack({ awareness, synced }: { awareness: Awareness; synced: boolean }) {
  const t = useBaseTranslate()
  const [others, setOthers] = useState(() => othersIn(awareness))
  useEffect(() => {
    // Every move of a caret is a change too.
    function read() {
      const present = othersIn(awareness)
      setOthers((held) => (JSON.stringify(held) === JSON.stringify(present) ? held : present))
    }
    read()
    awareness.on('change', read)
    return () => awareness.off('change', read)
  }, [awareness])

  if (!synced || others.length === 0) {
    return <span className="kv-row-meta flex-none">{t(synced ? 'docEdit.onlyYou' : 'docEdit.syncing')}</span>
  }
  return (
    <span className="flex flex-none gap-1">
      {others.slice(0, MOST_SHOWN).map(({ clientId, name, color }) => (
        <span
          key={clientId}
          role="img"
          aria-label={name}
          title={name}
          className="kv-here"
          style={cssVars({ c: color })}
        >
          {[...name][0]?.toUpperCase()}
        </span>
      ))}
      {others.length > MOST_SHOWN && <span className="kv-here">+{others.length - MOST_SHOWN}</span>}
    </span>
  )
}
