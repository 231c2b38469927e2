import { expect, test } from 'vitest'
import { isVmInTransition } from './vms'

test.each([
  ['running', 'running', {}, true],
  ['running', 'running', { guestComputerId: 'pc' }, true],
  ['running', 'running', { agentId: 'a' }, false],
  ['running', 'running', { role: 'shared_base', guestComputerId: 'pc' }, false],
  ['stopped', 'running', { agentId: 'a' }, true],
  ['deleted', 'error', {}, false],
  ['deleted', 'deleted', {}, false],
] as const)(
  'asked to be %s and seen %s with %j, a VM is on its way: %s',
  (desiredState, observedState, more, moving) => {
    expect(isVmInTransition({ desiredState, observedState, ...more })).toBe(moving)
  },
)
