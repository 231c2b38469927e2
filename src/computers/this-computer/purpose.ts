import type { ComputerHelper, ComputerPurpose } from '@/core/device/computer-helper'

/** Older apps know no purpose, only whether they are a host. */
export const setPurpose = (bridge: ComputerHelper, purpose: ComputerPurpose) =>
  bridge.setPurpose ? bridge.setPurpose({ purpose }) : bridge.setHostMode({ enabled: purpose === 'host' })
