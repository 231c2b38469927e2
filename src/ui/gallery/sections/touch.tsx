import { useState } from 'react'
import { wait } from '@/core/wait'
import { IconPin, IconTrash } from '../../icons'
import { ActionSheet } from '../../layers/action-sheet'
import type { Point } from '../../layers/placement'
import { useLongPress } from '../../touch/long-press'
import { Pressable } from '../../touch/pressable'
import { PullToRefresh } from '../../touch/pull-to-refresh'
import { SHEET_SPRING, useParallaxX, useSwipeBack } from '../../touch/swipe-back'
import { type SwipeAction, SwipeRow } from '../../touch/swipe-row'
import { report, useSampleActions } from '../samples'
import { Specimen, useSample } from '../section'

const takeASecond = () => wait(1000)

export function Section() {
  const sample = useSample()
  const items = useSampleActions()
  const [sheet, setSheet] = useState<{ anchor?: Point }>()
  const tap = () => report(sample('Tapped', '已点按'))
  const longPress = useLongPress((anchor) => setSheet({ anchor }), tap)
  const swipe = useSwipeBack(() => {
    report(sample('Dismissed', '已关闭'))
    swipe.offset.springTo(0, SHEET_SPRING)
  })
  const underneath = useParallaxX(swipe.offset)
  const rowActions: SwipeAction[] = [
    { label: sample('Pin', '置顶'), icon: <IconPin />, tone: 'gold', onSelect: tap },
    { label: sample('Delete', '删除'), icon: <IconTrash />, tone: 'red', onSelect: tap },
  ]

  return (
    <>
      <Specimen name="Pressable, ActionSheet from the lower edge">
        <Pressable className="kv-btn" onClick={() => setSheet({})}>
          {sample('Show actions', '显示操作')}
        </Pressable>
        <Pressable className="kv-btn" noScale haptic="none" onClick={tap}>
          {sample('Without shrinking', '不缩小')}
        </Pressable>
      </Specimen>
      <Specimen name="useLongPress, ActionSheet at the finger">
        <button type="button" className="gallery-air h-20 w-full select-none" onClick={tap} {...longPress}>
          {sample('Tap or hold', '点按或长按')}
        </button>
        {sheet && (
          <ActionSheet
            {...sheet}
            items={items}
            caption={sample('Group · Spring collection', '群聊 · 春季新品')}
            onClose={() => setSheet(undefined)}
          />
        )}
      </Specimen>
      <Specimen name="useSwipeBack, useParallaxX">
        <div className="relative h-24 w-full overflow-hidden">
          <p ref={underneath} className="p-3 text-center" aria-hidden>
            {sample('The list', '列表')}
          </p>
          <p className="gallery-air absolute inset-0" {...swipe.props}>
            {sample('Swipe to the right', '向右滑动')}
          </p>
        </div>
      </Specimen>
      <Specimen name="PullToRefresh, SwipeRow">
        <PullToRefresh className="h-36" onRefresh={takeASecond}>
          {[sample('Pull down', '下拉刷新'), sample('Swipe to the left', '向左滑动')].map((text) => (
            <SwipeRow key={text} actions={rowActions}>
              <p className="gallery-air h-16">{text}</p>
            </SwipeRow>
          ))}
        </PullToRefresh>
      </Specimen>
    </>
  )
}
