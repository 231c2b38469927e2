import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { RegisteredVoice } from '@/core/api/platform/voices'
import { VoiceSampleDialog } from './voice-sample-dialog'

test.each([
  [2 ** 20, false],
  [2 ** 20 + 1, true],
])('a sample of %i bytes is refused: %s', (size, isRefused) => {
  render(<VoiceSampleDialog voice={{ name: '山泉' } as RegisteredVoice} onDone={() => {}} onClose={() => {}} />)
  fireEvent.change(screen.getByLabelText('音频文件'), { target: { files: [{ size }] } })
  expect(screen.getByRole<HTMLButtonElement>('button', { name: '上传' }).disabled).toBe(isRefused)
  expect(!!screen.queryByText('文件超过 1 MB。')).toBe(isRefused)
})
