// What opens from a chat's head and from its call cards, and is fetched only then.
import { onDemand } from '@/ui/layers/on-demand'

export const CallModePicker = onDemand(async () => (await import('./launcher/mode-picker')).CallModePicker)
export const DraftDialog = onDemand(async () => (await import('./interview/draft-dialog')).DraftDialog)
export const RequirementDialog = onDemand(async () => (await import('./requirements/dialog')).RequirementDialog)
