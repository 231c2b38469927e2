import { type ReactNode, type Ref, type RefObject, useCallback, useLayoutEffect, useRef, useState } from 'react'
import { showWayOut, useEscapeToClose } from '@/ui/layers/escape-stack'
import { useInitialFocus, useReturnFocus } from '@/ui/layers/focus'
import { SHEET_SPRING, sheetTravel, useParallaxX, useSwipeBack } from '@/ui/touch/swipe-back'
import { ViewBoundary } from './view-boundary'

export interface Sheet {
  /** A sheet with another key slides in anew. */
  key: string
  name: string
  content: ReactNode
}

interface StackProps {
  sheet: Sheet | null
  /** By a swipe to the right, Escape or the phone's back button. */
  onDismiss(): void
  /** What lies beneath; it may be a stack itself. */
  children: ReactNode
}

/** A screen with at most one sheet over it. A sheet that is taken away stays drawn until it has slid out. */
export function Stack({ sheet, onDismiss, children }: StackProps) {
  const [drawn, setDrawn] = useState(sheet)
  if (sheet && sheet !== drawn) setDrawn(sheet)
  const region = useRef<HTMLElement>(null)
  const dismiss = () => showWayOut(region.current) || onDismiss()

  const { offset, props } = useSwipeBack(() => {
    // A sheet that only steps back to an earlier page returns to its place; for any other, its exit takes over.
    void offset.springTo(0, SHEET_SPRING)
    dismiss()
  })

  const key = sheet?.key
  const inSight = useRef(key)
  useLayoutEffect(() => {
    if (key) {
      if (key !== inSight.current) offset.set(sheetTravel())
      inSight.current = key
      void offset.springTo(0, SHEET_SPRING)
    } else if (inSight.current) {
      void offset.springTo(sheetTravel(), SHEET_SPRING).then((left) => {
        if (!left) return
        inSight.current = undefined
        setDrawn(null)
      })
    }
  }, [key, offset])

  const parallax = useParallaxX(offset, drawn !== null)
  const hideWhenCovered = useCallback(
    (screen: HTMLElement | null) => offset.follow((x) => screen?.toggleAttribute('data-covered', x === 0)),
    [offset],
  )

  return (
    <>
      <div ref={parallax} className="kv-screen">
        <div ref={hideWhenCovered} className="kv-screen" inert={sheet !== null}>
          {children}
        </div>
      </div>
      {drawn && (
        <SheetScreen
          key={drawn.key}
          sheet={drawn}
          open={sheet !== null}
          region={region}
          {...{ dismiss, onDismiss }}
          {...props}
        />
      )}
    </>
  )
}

interface SheetScreenProps {
  sheet: Sheet
  open: boolean
  /** By a stray press. */
  dismiss(): void
  /** By the button of a sheet that failed. */
  onDismiss(): void
  region: RefObject<HTMLElement | null>
  ref: Ref<HTMLDivElement>
}

function SheetScreen({ sheet, open, dismiss, onDismiss, region, ref }: SheetScreenProps) {
  useEscapeToClose(dismiss, open)
  useReturnFocus()
  useInitialFocus(region, open)
  return (
    <div ref={ref} className="kv-screen kv-screen-sheet" inert={!open}>
      <section ref={region} className="kv-screen-content" aria-label={sheet.name} tabIndex={-1}>
        <ViewBoundary name={sheet.name} onBack={onDismiss}>
          {sheet.content}
        </ViewBoundary>
      </section>
    </div>
  )
}
