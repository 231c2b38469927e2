import { type CSSProperties, memo, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { columnLetters, mergesInRows, prefixSums, visibleRange } from '@/core/rules/files/sheet-geometry'
import { cellsOfRow, type DrawnCell, type SheetModel } from './sheet-model'

const SHEET_HEADER_HEIGHT_PX = 22
const SHEET_ROW_HEADER_WIDTH_PX = 48
const SHEET_WRAP_MIN_HEIGHT_PX = 34
/** More than the largest cell has room for; the rest stands in its tooltip. */
const DRAWN_CHARS = 1200

const span = (starts: number[], first: number, count = 1) => (starts[first + count] ?? 0) - (starts[first] ?? 0)

/** Those of a range that aren't hidden. */
function shownIn({ start, end }: { start: number; end: number }, starts: number[]): number[] {
  const shown = []
  for (let index = start; index < end; index++) if (span(starts, index) > 0) shown.push(index)
  return shown
}

/** Draws only the rows and columns near the view. */
export function SheetGrid({ model, label }: { model: SheetModel; label?: string }) {
  const box = useRef<HTMLElement>(null)
  const tops = useMemo(() => prefixSums(model.rowHeights), [model])
  const lefts = useMemo(() => prefixSums(model.colWidths), [model])
  const [view, setView] = useState({ top: 0, left: 0, height: 600, width: 600 })

  useLayoutEffect(() => {
    const element = box.current
    if (!element) return
    const measure = () => {
      const { scrollTop, scrollLeft, clientHeight, clientWidth } = element
      setView({ top: scrollTop, left: scrollLeft, height: clientHeight, width: clientWidth })
    }
    // The browser tells of scrolling once a frame, before it paints; drawn any later, a fast scroll shows blank rows.
    const follow = () => flushSync(measure)
    const sizes = new ResizeObserver(measure)
    measure()
    sizes.observe(element)
    element.addEventListener('scroll', follow)
    return () => {
      sizes.disconnect()
      element.removeEventListener('scroll', follow)
    }
  }, [])

  const rows = visibleRange(tops, Math.max(0, view.top - SHEET_HEADER_HEIGHT_PX), view.height)
  const columns = visibleRange(lefts, view.left, view.width, 2)
  const merges = mergesInRows(model.merges, rows.start, rows.end).filter(
    ({ r, c, rows, cols }) => c < columns.end && c + cols > columns.start && span(tops, r, rows) * span(lefts, c, cols),
  )

  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard scrolls it
    <section ref={box} className="kv-cells" aria-label={label} tabIndex={0}>
      <div style={{ width: SHEET_ROW_HEADER_WIDTH_PX + span(lefts, 0, model.colCount) }}>
        <div className="kv-cells-letters" style={{ height: SHEET_HEADER_HEIGHT_PX }}>
          <b style={{ width: SHEET_ROW_HEADER_WIDTH_PX }} />
          {shownIn(columns, lefts).map((c) => (
            <span key={c} style={across(lefts, c)}>
              {columnLetters(c)}
            </span>
          ))}
        </div>
        <div className="kv-cells-body" style={{ height: tops.at(-1) }}>
          {shownIn(rows, tops).map((r) => (
            <SheetRow key={r} model={model} r={r} top={tops[r]} lefts={lefts} {...columns} />
          ))}
          {merges.map(({ r, c, rows, cols, text, fill }) => (
            <Cell
              key={`${r},${c}`}
              text={text}
              fill={fill}
              className="kv-cell-merged"
              style={{ top: tops[r], height: span(tops, r, rows), ...across(lefts, c, cols) }}
            />
          ))}
        </div>
      </div>
    </section>
  )
}

const across = (lefts: number[], c: number, count = 1) => ({
  left: SHEET_ROW_HEADER_WIDTH_PX + (lefts[c] ?? 0),
  width: span(lefts, c, count),
})

interface SheetRowProps {
  model: SheetModel
  r: number
  top?: number
  lefts: number[]
  /** The columns to draw. */
  start: number
  end: number
}

const SheetRow = memo(({ model, r, top, lefts, start, end }: SheetRowProps) => {
  const height = model.rowHeights[r] ?? 0
  const wraps = height >= SHEET_WRAP_MIN_HEIGHT_PX
  return (
    <div
      className="kv-cells-row"
      data-wraps={wraps || undefined}
      style={{ top, height, lineHeight: `${height - 1}px` }}
    >
      <b style={{ width: SHEET_ROW_HEADER_WIDTH_PX }}>{r + 1}</b>
      {cellsOfRow(model, r)
        .filter(({ c }) => c >= start && c < end && span(lefts, c) > 0)
        .map(({ c, text, fill, numeric }) => (
          <Cell key={c} text={text} fill={fill} className={numeric ? 'kv-cell-number' : ''} style={across(lefts, c)} />
        ))}
    </div>
  )
})

/** The file's text colours aren't read, so the text takes whichever of dark and white can be seen on the fill. */
function inkOn(fill: string): string {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => Number.parseInt(fill.slice(at, at + 2), 16))
  return red * 0.3 + green * 0.59 + blue * 0.11 > 128 ? '#17232e' : '#fff'
}

function Cell(props: Pick<DrawnCell, 'text' | 'fill'> & { className: string; style: CSSProperties }) {
  const { text, fill, className, style } = props
  return (
    <div
      className={`kv-cell ${className}`}
      title={text}
      style={fill ? { ...style, background: fill, color: inkOn(fill) } : style}
    >
      {text.slice(0, DRAWN_CHARS)}
    </div>
  )
}
