// The least that a board can be: its columns, each a virtual list, and a drop that moves a card.
import { useState } from 'react'
import { Virtualizer } from 'virtua'
import type { BoardSnapshot } from '@/core/api/work/boards'

export function Board({ load }: { load(): Promise<BoardSnapshot> }) {
  const [board, setBoard] = useState<BoardSnapshot>()
  if (!board)
    return (
      <button type="button" onClick={() => load().then(setBoard)}>
        Large
      </button>
    )
  const move = (id: string, columnId: string) =>
    setBoard({ ...board, cards: board.cards.map((card) => (card.id === id ? { ...card, columnId } : card)) })
  return (
    <div style={{ display: 'flex', gridArea: '1 / 1 / 3 / 3' }}>
      {board.columns.map(({ id, title, kind }) => (
        <section
          key={id}
          aria-label={title}
          data-kind={kind}
          style={{ flex: 1, overflow: 'auto' }}
          onDragOver={(event) => event.preventDefault()}
          onDrop={({ dataTransfer }) => move(dataTransfer.getData('text/plain'), id)}
        >
          <Virtualizer data={board.cards.filter(({ columnId }) => columnId === id)}>
            {(card) => (
              <article
                key={card.id}
                draggable
                onDragStart={({ dataTransfer }) => dataTransfer.setData('text/plain', card.id)}
              >
                {card.title}
              </article>
            )}
          </Virtualizer>
        </section>
      ))}
    </div>
  )
}
