import { WindowTitleBar } from '../../window-title-bar'
import { Specimen } from '../section'

export function Section() {
  return (
    <Specimen name="WindowTitleBar">
      <div className="w-full">
        <WindowTitleBar />
      </div>
    </Specimen>
  )
}
