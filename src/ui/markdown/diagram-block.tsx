import { type ReactNode, useEffect, useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { cssVars } from '../css-vars'
import { rememberRecent } from './recent'
import { SideScroller } from './side-scroller'
import { loadJobs, useAnswer } from './use-answer'
import type { Diagram } from './workers/diagram.worker'

// A drawing is many times as long as its source. `null`: it can't be drawn.
const recentDiagrams = rememberRecent<Diagram | null>(50_000)

/** Drawn smaller, its words can't be read: then it is scrolled instead. */
const SMALLEST_SCALE = 0.75

const drawDiagram = async (code: string) => recentDiagrams.keep(code, await (await loadJobs()).drawDiagram(code))

export function DiagramBlock({ code, fallback }: { code: string; fallback: ReactNode }) {
  const t = useTranslate()
  const [broken, setBroken] = useState<Diagram>()
  const known = recentDiagrams.recall(code)
  const drawn = useAnswer(known === undefined ? code : null, drawDiagram)
  const isDrawn = drawn?.text === code
  const diagram = isDrawn ? drawn.answer : known
  if (known === undefined && !isDrawn) return <div className="kv-diagram">{t('message.diagramLoading')}</div>
  if (!diagram || diagram === broken) return fallback
  return (
    <SideScroller className="kv-diagram" style={cssVars({ least: `${Math.round(diagram.width * SMALLEST_SCALE)}px` })}>
      <Drawing diagram={diagram} code={code} onError={() => setBroken(diagram)} />
    </SideScroller>
  )
}

const NOTHING_YET = 'data:image/gif;base64,R0lGODlhAQABAAAAACwAAAAAAQABAAA='

/** The browser lays a drawing out in the task that shows it, 30 ms for a large one: each waits for a frame of its own. */
function Drawing({ diagram, code, onError }: { diagram: Diagram; code: string; onError(): void }) {
  const isDue = useTurn()
  return (
    <img
      {...diagram}
      src={isDue ? diagram.src : NOTHING_YET}
      style={{ aspectRatio: diagram.width / diagram.height }}
      alt={code}
      aria-busy={!isDue}
      draggable={false}
      onError={onError}
    />
  )
}

let lastTurn = Promise.resolve()

function useTurn(): boolean {
  const [isDue, setDue] = useState(false)
  useEffect(() => {
    let isGone = false
    lastTurn = lastTurn.then(async () => {
      if (isGone) return
      setDue(true)
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
    })
    return () => {
      isGone = true
    }
  }, [])
  return isDue
}
