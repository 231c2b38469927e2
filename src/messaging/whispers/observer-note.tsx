import { IconEye } from '@/ui/icons'

export const ObserverNote = ({ mode, hint }: { mode: string; hint: string }) => (
  <p className="kv-observer kv-tone-purple">
    <IconEye />
    <b>{mode}</b>
    <span className="kv-cut">{hint}</span>
  </p>
)
