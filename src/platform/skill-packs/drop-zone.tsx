import { type ChangeEvent, type DragEvent, useRef, useState } from 'react'
import { Button } from '@/ui/button'
import { UploadCloudIcon } from './pack-icons'

interface DropZoneProps {
  fileCount: number
  disabled: boolean
  onFiles(files: File[]): void
  onWriteByHand(): void
}

export function DropZone({ fileCount, disabled, onFiles, onWriteByHand }: DropZoneProps) {
  const [isOver, setOver] = useState(false)
  const filePicker = useRef<HTMLInputElement>(null)
  const folderPicker = useRef<HTMLInputElement>(null)

  function onDrag(event: DragEvent) {
    event.preventDefault()
    setOver(event.type === 'dragover' && !disabled)
    if (event.type === 'drop' && !disabled) onFiles([...event.dataTransfer.files])
  }
  function onChosen({ target }: ChangeEvent<HTMLInputElement>) {
    onFiles([...(target.files ?? [])])
    // Otherwise the same file could not be chosen again.
    target.value = ''
  }

  return (
    <section
      aria-label="技能文件"
      className="kv-pack-drop"
      data-over={isOver || undefined}
      onDragOver={onDrag}
      onDragLeave={onDrag}
      onDrop={onDrag}
    >
      {fileCount === 0 && <UploadCloudIcon />}
      <p role="status" className="kv-label">
        {fileCount > 0 ? `已解包 ${fileCount} 个技能文件（可重新拖入替换）` : '拖入 .skill 或 .zip 技能压缩包'}
      </p>
      <p className="kv-hint">
        支持 Markdown、Python/Shell/JS 脚本，以及 .xlsx / .docx / .pptx / PDF / 图片等配套模板，不携带凭据或记忆。
      </p>
      <div className="kv-actions">
        <Button onClick={() => filePicker.current?.click()}>选择 .skill / .zip</Button>
        <Button onClick={() => folderPicker.current?.click()}>选择文件夹</Button>
        {fileCount === 0 && (
          <Button variant="ghost" onClick={onWriteByHand}>
            在线手写技能
          </Button>
        )}
      </div>
      <input hidden ref={filePicker} type="file" accept=".skill,.zip,.md" onChange={onChosen} />
      <input hidden ref={folderPicker} type="file" {...{ webkitdirectory: '' }} onChange={onChosen} />
    </section>
  )
}
