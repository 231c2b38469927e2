import { expect, test } from 'vitest'
import { recordingName } from './requirement-texts'

test.each([
  ['', 'meeting.WAV', 'meeting.WAV'],
  ['启动会', 'meeting.WAV', '启动会.WAV'],
  ['启动会.m4a', 'meeting.WAV', '启动会.m4a'],
  ['启动会', 'meeting', '启动会.m4a'],
])('named “%s”, the recording %s is sent as %s', (typed, fileName, sent) => {
  expect(recordingName(typed, fileName)).toBe(sent)
})
