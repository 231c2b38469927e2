import { useComponentAction } from '../components/use-component-action'

/** A voice is refused in the same words as a component. */
export const useVoiceAction = useComponentAction

export interface VoiceDialogProps {
  onDone(notice: string): void
  onClose(): void
}
