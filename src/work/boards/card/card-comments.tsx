import { useEffect, useState } from 'react'
import { localizeShortcut } from '@/core/device/shortcuts'
import { useDateTimeFormatter } from '@/core/format/use-time'
import { useBaseTranslate } from '@/core/i18n'
import { WORK_ITEM_DESCRIPTION_MAX } from '@/core/rules/work/work-items'
import { useBoards } from '@/core/stores/boards'
import { useParticipants } from '@/core/stores/participants'
import { toastFailure } from '@/core/stores/status-toast'
import { MiniAvatar } from '@/ui/avatars/avatar'
import { Button } from '@/ui/button'
import { useRequest } from '@/ui/use-request'
import type { CardProps } from './card-facts'
import { CardTextTokens } from './card-text'
import { CardWaitingNotice } from './card-work'
import { CardMentionInput } from './mention-input'

export function CardComments({ board, card }: CardProps) {
  const t = useBaseTranslate()
  const formatCommentTime = useDateTimeFormatter()
  const byId = useParticipants((participants) => participants.byId)
  const comments = useBoards((boards) => boards.comments[card.id])
  useEffect(() => void useBoards.getState().loadComments(board.id, card.id).catch(toastFailure), [board.id, card.id])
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
      {board.projectStatus !== 'archived' && (
        <>
          <CardWaitingNotice card={card} />
          <CommentBox board={board} card={card} />
        </>
      )}
    </section>
  )
}

function CommentBox({ board, card }: CardProps) {
  const t = useBaseTranslate()
  const [text, setText] = useState('')
  const { busy, run } = useRequest()
  function post() {
    const adding = () => useBoards.getState().addComment(board.id, card.id, text.trim())
    // What was typed while it travelled stays.
    const clear = () => setText((typed) => (typed === text ? '' : typed))
    if (text.trim() && !busy) void run(() => adding().then(clear, toastFailure))
  }
  return (
    <div className="kv-composer">
      <CardMentionInput
        className="kv-composer-text"
        rows={2}
        maxLength={WORK_ITEM_DESCRIPTION_MAX}
        label={localizeShortcut(t('boards.commentPlaceholder'))}
        value={text}
        onChange={setText}
        onSubmit={post}
      />
      <div className="kv-composer-tools">
        <Button size="small" variant="primary" busy={busy} disabled={!text.trim()} onClick={post}>
          {t('boards.postComment')}
        </Button>
      </div>
    </div>
  )
}
