import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { utf8 } from '@/core/rules/bytes'
import { SkillPackUploadForm } from './upload-form'

test('a slow read does not replace the files of a later one', async () => {
  render(<SkillPackUploadForm packs={[]} onDone={() => {}} onClose={() => {}} />)
  function drop(folder: string) {
    let finish = () => {}
    const bytes = new Promise((resolve) => {
      finish = () => resolve(utf8('# 规范').buffer)
    })
    const file = { name: 'SKILL.md', size: 1, webkitRelativePath: `${folder}/SKILL.md`, arrayBuffer: () => bytes }
    fireEvent.drop(screen.getByRole('region', { name: '技能文件' }), { dataTransfer: { files: [file] } })
    return () => act(async () => finish())
  }
  const [finishSlow, finishLater] = [drop('slow'), drop('later')]
  await finishLater()
  await finishSlow()
  expect(screen.getByText(/SKILL\.md/).textContent).toBe('later/SKILL.md')
})

test('a dropped folder is refused with the way to upload it', async () => {
  render(<SkillPackUploadForm packs={[]} onDone={() => {}} onClose={() => {}} />)
  const folder = { name: 'glaze', size: 0, arrayBuffer: () => Promise.reject(new DOMException('', 'NotFoundError')) }
  fireEvent.drop(screen.getByRole('region', { name: '技能文件' }), { dataTransfer: { files: [folder] } })
  expect((await screen.findByRole('alert')).textContent).toMatch(/glaze.*选择文件夹/)
})
