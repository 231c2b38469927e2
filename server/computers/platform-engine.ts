import type { DetectedEngine } from '@/core/api/computers/computers'
import { MANAGED_ENGINE } from '@/core/rules/employees/engines'

export const platformEngine = {
  id: MANAGED_ENGINE,
  modelCatalog: {
    models: [
      { id: 'torvane-official/pro', label: 'Torvane Pro', recommendedFor: ['big'] },
      { id: 'torvane-official/flash', label: 'Torvane Flash', recommendedFor: ['small'] },
    ],
    defaultModel: 'torvane-official/pro',
    defaultFastModel: 'torvane-official/flash',
    trustedModels: true,
  },
} satisfies DetectedEngine
