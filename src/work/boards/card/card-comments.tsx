import { useEffect } from 'react'
import type { BoardCard } from '@/core/api/work/boards'
import { useDateTimeFormatter } from '@/core/format/use-time'
import { useBaseTranslate } from '@/core/i18n'
import { useBoards } from '@/core/stores/boards'
import { useParticipants } from '@/core/stores/participants'
import { toastFailure } from '@/core/stores/status-toast'
import { MiniAvatar } from '@/ui/avatars/avatar'
import { CardTextTokens } from './card-text'
import { CardWaitingNotice } from './card-work'

export function CardComments({ boardId, card }: { boardId: string; card: BoardCard }) {
  const t = useBaseTranslate()
  const formatCommentTime = useDateTimeFormatter()
  const byId = useParticipants((participants) => participants.byId)
  const comments = useBoards((boards) => boards.comments[card.id])
  useEffect(() => void useBoards.getState().loadComments(boardId, card.id).catch(toastFailure), [boardId, card.id])
  const count = comments?.length ?? card.commentCount

  return (
    <section className="kv-comments">
      <h3 className="kv-label">
        {t('boards.comments')}
        {count > 0 && ` · ${count}`}
      </h3>
      {count === 0 && <p className="kv-hint">{t('boards.noCommentsYet')}</p>}
      {comments?.map(({ id, authorId, body, createdAt }) => {
        const author = byId[authorId]
        return (
          <article key={id} className="kv-comment">
            {author ? <MiniAvatar p={author} size={26} /> : <i />}
            <div>
              <b>{author?.name ?? authorId}</b>
              <time dateTime={createdAt}>{formatCommentTime(createdAt)}</time>
              <p className="kv-card-text">
                <CardTextTokens text={body} />
              </p>
            </div>
          </article>
        )
      })}
      <CardWaitingNotice card={card} />
    </section>
  )
}
