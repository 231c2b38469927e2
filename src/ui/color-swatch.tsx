import { cssVars } from './css-vars'

export function ColorSwatch({ color, size = 10 }: { color?: string | null; size?: number }) {
  const style = { width: size, height: size, ...cssVars({ c: color || 'var(--kv-primary)' }) }
  return <span className="kv-swatch" style={style} />
}
