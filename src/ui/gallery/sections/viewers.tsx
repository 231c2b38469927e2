import { useState } from 'react'
import { Button } from '../../button'
import { ImageViewer } from '../../image-viewer/image-viewer'
import { PageSuspense } from '../../page-suspense'
import { Specimen, useSample } from '../section'

function MissingPage(): never {
  throw new TypeError('Failed to fetch dynamically imported module')
}

export function Section() {
  const sample = useSample()
  const [viewing, setViewing] = useState(false)
  const [opened, setOpened] = useState(false)

  return (
    <>
      <Specimen name="ImageViewer">
        <Button onClick={() => setViewing(true)}>{sample('View picture', '查看图片')}</Button>
        {viewing && (
          <ImageViewer src="/kovra-avatars/lib-01.jpg" name="portrait.jpg" onClose={() => setViewing(false)} />
        )}
      </Specimen>
      <Specimen name="PageSuspense">
        <PageSuspense>
          {opened ? (
            <MissingPage />
          ) : (
            <Button onClick={() => setOpened(true)}>
              {sample('Open a page that fails to load', '打开加载失败的页面')}
            </Button>
          )}
        </PageSuspense>
      </Specimen>
    </>
  )
}
