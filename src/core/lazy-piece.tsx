import { type ComponentType, type ReactNode, useEffect, useState } from 'react'

/**
 * A screen whose code loads on first use, or earlier by `preload`. React's `lazy` holds its fallback for 300 ms
 * however fast the code arrives; this shows it at once. Code that can't be fetched rises to the next error boundary.
 */
export function lazyPiece<Props extends object>(load: () => Promise<ComponentType<Props>>, fallback: ReactNode = null) {
  let loaded: ComponentType<Props> | undefined
  const fetchCode = async () => (loaded ??= await load())

  function Piece(props: Props) {
    const [Content, setContent] = useState(() => loaded)
    useEffect(() => {
      if (Content) return
      fetchCode().then(
        (content) => setContent(() => content),
        (error) =>
          setContent(() => {
            throw error
          }),
      )
    }, [Content])
    return Content ? <Content {...props} /> : fallback
  }

  // A failure is told when the screen is really wanted.
  Piece.preload = () => void fetchCode().catch(() => {})
  return Piece
}
