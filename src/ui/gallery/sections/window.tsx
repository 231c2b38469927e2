import { Card } from '../../card'
import { EmbeddedPageFrame } from '../../embedded-page-frame'
import { Skeleton } from '../../states'
import { WindowTitleBar } from '../../window-title-bar'
import { Specimen } from '../section'

export function Section() {
  return (
    <>
      <Specimen name="WindowTitleBar">
        <div className="w-full">
          <WindowTitleBar />
        </div>
      </Specimen>
      <Specimen name="EmbeddedPageFrame">
        <div className="gallery-air w-full">
          <EmbeddedPageFrame>
            <Card>
              <Skeleton rows={1} />
            </Card>
          </EmbeddedPageFrame>
        </div>
      </Specimen>
    </>
  )
}
