import renderer from 'mermaid'
import { serveJobs } from './protocol'

// The page has to lay out what comes back.
const MOST_TAGS = 2000
const LONGEST_SVG = 150_000

export interface Diagram {
  /** As a picture a drawing can't run a script, follow a link, fetch an address or style the page. */
  src: string
  width: number
  height: number
}

renderer.initialize({ startOnLoad: false, securityLevel: 'strict', theme: 'neutral', layout: 'dagre' })

async function renderDiagramSvg(source: string): Promise<Diagram | null> {
  const { svg, width, height } = await renderer.render('mirvoxMmd', source)
  if (svg.length > LONGEST_SVG || svg.split('<').length > MOST_TAGS) return null
  return { src: `data:image/svg+xml,${encodeURIComponent(svg)}`, width, height }
}

/** Each kind of diagram has its own code. A text of no known kind needs none, and fails when it is drawn. */
async function loadDiagramRenderer(source: string): Promise<void> {
  const kinds = await Promise.resolve(source)
    .then((text) => [renderer.detectType(text)])
    .catch(() => [])
  await renderer.preload({ types: kinds })
}

serveJobs(renderDiagramSvg, loadDiagramRenderer)
