export interface VoiceDialogProps {
  onDone(notice: string): void
  onClose(): void
}
