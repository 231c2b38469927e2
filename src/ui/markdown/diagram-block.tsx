import type { Mermaid } from 'mermaid'
import { type ReactNode, useEffect, useId, useRef, useState } from 'react'
import { useTranslate } from '@/core/i18n'
import { loadOnce } from '@/core/once'

export const DIAGRAM_LANGUAGE = 'mermaid'

const loadDiagramRenderer = loadOnce(async () => {
  const { default: renderer } = await import('mermaid')
  renderer.initialize({ startOnLoad: false, securityLevel: 'strict', theme: 'neutral', layout: 'dagre' })
  return renderer
})

const diagramElementId = (scope: string, count: number) => `mirvoxMmd-${scope.replace(/[^A-Za-z0-9]/g, '')}-${count}`

async function renderDiagramSvg(renderer: Mermaid, id: string, source: string): Promise<string> {
  try {
    await renderer.parse(source)
    return (await renderer.render(id, source)).svg
  } catch (error) {
    // A failed rendering leaves its scaffolding at the end of the page.
    for (const leftover of [`d${id}`, `i${id}`, id]) document.getElementById(leftover)?.remove()
    throw error
  }
}

/** The drawing is as wide as its box, and a bubble as wide as its content: left to them, both would be tiny. */
const naturalWidth = (svg: string) => Number(svg.match(/viewBox="\S+ \S+ (\S+)/)?.[1]) || '100%'

export function DiagramBlock({ code, fallback }: { code: string; fallback: ReactNode }) {
  const t = useTranslate()
  const scope = useId()
  const renderings = useRef(0)
  const [drawn, setDrawn] = useState<{ code: string; svg: string | null }>()

  useEffect(() => {
    let wanted = true
    void loadDiagramRenderer()
      .then((renderer) => renderDiagramSvg(renderer, diagramElementId(scope, ++renderings.current), code))
      .catch(() => null)
      .then((svg) => wanted && setDrawn({ code, svg }))
    return () => {
      wanted = false
    }
  }, [code, scope])

  if (drawn?.code !== code) return <div className="kv-diagram">{t('message.diagramLoading')}</div>
  if (!drawn.svg) return fallback
  // Inert: a link in the drawing would load its address in place of the app.
  return (
    <div className="kv-diagram" role="img" aria-label={code}>
      {/* biome-ignore lint/security/noDangerouslySetInnerHtml: at the strict level the renderer sanitises what it draws */}
      <div inert style={{ width: naturalWidth(drawn.svg) }} dangerouslySetInnerHTML={{ __html: drawn.svg }} />
    </div>
  )
}
