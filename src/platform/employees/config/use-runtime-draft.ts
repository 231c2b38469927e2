import { useState } from 'react'
import type { PlatformComputer, PlatformEmployee } from '@/core/api/platform/fleet'
import { MANAGED_ENGINE } from '@/core/rules/employees/engines'
import {
  EMPTY_MODEL_PIN,
  type ModelPin,
  normaliseModelPin,
  pinnableModelOptions,
  supportsModelPin,
} from '@/core/rules/platform/model-pins'
import { sameValue, useDraft } from '../use-draft'
import { computerMoveOption, savedConfigOf } from './runtime-config'

export function useRuntimeDraft(employee: PlatformEmployee, computers: PlatformComputer[]) {
  const saved = savedConfigOf(employee)
  const { fields: chosen, dirty, over, edit, discard } = useDraft(saved, ['engine', 'pin', 'source'])
  const [carriesFiles, setCarriesFiles] = useState(true)
  // A pin that only gave way to another computer's list is no change of the operator's, and doesn't hinder a move.
  const [pinTouched, setPinTouched] = useState(false)
  const differs = (name: keyof typeof saved) => !sameValue(chosen[name], saved[name])

  function modelsOn(computerId: string) {
    const engines = computers.find(({ id }) => id === computerId)?.detectedEngines
    return pinnableModelOptions(chosen.engine, engines?.find(({ id }) => id === chosen.engine)?.modelCatalog)
  }
  const models = modelsOn(chosen.computerId)
  const customerPinStays =
    saved.pin.keepExisting &&
    !differs('engine') &&
    (!differs('computerId') || models.some(({ id }) => id === saved.pin.model))

  const otherChanges =
    (['tools', 'engine', 'source', 'locked'] as const).some(differs) || (pinTouched && differs('pin'))
  const move = computerMoveOption(computers, chosen.computerId, saved.computerId, otherChanges)

  return {
    saved,
    chosen,
    dirty,
    differs,
    over,
    edit,
    models,
    customerPin: customerPinStays ? saved.pin : undefined,
    move,
    moving: move.enabled && carriesFiles,
    setCarriesFiles,
    chooseComputer(id: string) {
      const computerId = id || saved.computerId
      if (computerId === chosen.computerId) return
      const isBack = computerId === saved.computerId && !differs('engine')
      const pin = isBack ? saved.pin : normaliseModelPin(chosen.pin, modelsOn(computerId))
      edit({ computerId, ...(supportsModelPin(chosen.engine) && { pin }) })
      setCarriesFiles(true)
    },
    chooseEngine(engine: string) {
      if (engine === chosen.engine) return
      // The platform's own engine has no pin, so there is nothing of it to clear.
      const isBack = engine === saved.engine && (!differs('computerId') || !supportsModelPin(engine))
      edit({ engine, pin: isBack ? saved.pin : EMPTY_MODEL_PIN, ...(engine !== MANAGED_ENGINE && { source: 'byok' }) })
    },
    choosePin(pin: ModelPin) {
      edit({ pin })
      setPinTouched(true)
    },
    discard() {
      discard()
      setCarriesFiles(true)
      setPinTouched(false)
    },
  }
}

export type RuntimeDraft = ReturnType<typeof useRuntimeDraft>
