import { createRoot } from 'react-dom/client'
import { VList } from 'virtua'

export function showSheet(url: string): void {
  const root = createRoot(document.body.appendChild(document.createElement('div')))
  const worker = new Worker(new URL('./sheet-worker.ts', import.meta.url), { type: 'module' })
  worker.postMessage(url)
  worker.onmessage = ({ data: rows }: MessageEvent<string[]>) =>
    root.render(
      <VList
        className="kv-cells"
        data={rows}
        itemSize={24}
        style={{ position: 'fixed', inset: 0, background: 'white' }}
      >
        {(row, index) => (
          <div key={index} className="kv-cells-row">
            {row.split('\t').map((text, column) => (
              <span key={column} style={{ display: 'inline-block', width: 120 }}>
                {text}
              </span>
            ))}
          </div>
        )}
      </VList>,
    )
}
