import { useState } from 'react'
import { Button, IconButton } from '../../button'
import { Input } from '../../forms/input'
import { IconMore } from '../../icons'
import { ContextMenu, Menu } from '../../layers/menu'
import type { Point } from '../../layers/placement'
import { Popover, usePopover } from '../../layers/popover'
import { useSampleActions } from '../samples'
import { Specimen, useSample } from '../section'

export function Section() {
  const sample = useSample()
  const items = useSampleActions()
  const popover = usePopover()
  const [point, setPoint] = useState<Point>()
  const topic = sample('Topic', '话题')

  return (
    <>
      <Specimen name="Menu">
        <Menu items={items}>
          {(trigger) => (
            <IconButton label={sample('More', '更多')} {...trigger}>
              <IconMore />
            </IconButton>
          )}
        </Menu>
      </Specimen>
      <Specimen name="ContextMenu">
        <button
          type="button"
          className="gallery-air h-20 w-full"
          onContextMenu={(event) => {
            event.preventDefault()
            setPoint({ x: event.clientX, y: event.clientY })
          }}
        >
          {sample('Right-click here', '在这里点右键')}
        </button>
        {point && <ContextMenu {...point} items={items} onClose={() => setPoint(undefined)} />}
      </Specimen>
      <Specimen name="Popover">
        <Button {...popover.trigger}>{topic}</Button>
        {popover.anchor && (
          <Popover anchor={popover.anchor} onClose={popover.close} label={topic} className="flex gap-2 p-3">
            <Input inputSize="sm" aria-label={topic} data-autofocus />
            <Button onClick={popover.close}>{sample('Done', '完成')}</Button>
          </Popover>
        )}
      </Specimen>
    </>
  )
}
