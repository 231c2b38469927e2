import type { SkillPack } from '@/core/api/platform/templates'
import { ICON_PROPS } from '@/ui/icons'

const KINDS = [
  { kind: 'product', words: /delivery-coord|product|产品/, background: '#eff6ff', color: '#1d4ed8' },
  { kind: 'delivery', words: /delivery|engineer|研发/, background: '#f0fdf4', color: '#15803d' },
  { kind: 'research', words: /research|研究/, background: '#fefce8', color: '#a16207' },
  { kind: 'design', words: /design|设计/, background: '#fdf2f8', color: '#be185d' },
  { kind: 'finance', words: /finance|recon|财务/, background: '#ecfeff', color: '#0e7490' },
] as const
const GENERIC = { kind: 'generic', background: '#f1f5f9', color: '#334155' } as const

export const skillPackKind = ({ id, name }: Pick<SkillPack, 'id' | 'name'>) =>
  KINDS.find(({ words }) => words.test(`${id} ${name}`.toLowerCase())) ?? GENERIC

const LINES = {
  product: 'M7 3.5h10a2 2 0 0 1 2 2v13a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2v-13a2 2 0 0 1 2-2zM9 8.5h6M9 12h6M9 15.5h3.5',
  delivery: 'M7.5 7.5 3 12l4.5 4.5M16.5 7.5 21 12l-4.5 4.5M13.5 5l-3 14',
  research: 'M4 10.5a6.5 6.5 0 1 0 13 0a6.5 6.5 0 1 0-13 0M15.5 15.5 20 20M10.5 8v5M8 10.5h5',
  design: 'M12 3 6 12l2.5 5.5h7L18 12zM12 3v8M10.8 12.2a1.2 1.2 0 1 0 2.4 0a1.2 1.2 0 1 0-2.4 0M8.5 21h7',
  finance: 'M4 20h16M7 16.5v-5M12 16.5V5M17 16.5v-8',
  generic: 'M12 3 4 7.5v9L12 21l8-4.5v-9zM4 7.5l8 4.5 8-4.5M12 12v9M8 5.3l8 4.5',
}

interface Look {
  size?: number
  color?: string
}

export const SkillPackKindIcon = ({ kind, size = 20, color = 'currentColor' }: Look & { kind: keyof typeof LINES }) => (
  <svg {...ICON_PROPS} aria-hidden="true" width={size} height={size} stroke={color} strokeWidth={1.85}>
    <path d={LINES[kind]} />
  </svg>
)

export const UploadCloudIcon = ({ size = 28, color = '#64748b' }: Look) => (
  <svg {...ICON_PROPS} aria-hidden="true" width={size} height={size} stroke={color}>
    <path d="M7.5 17.5H7a4 4 0 0 1-.6-7.95 5.75 5.75 0 0 1 11.2 0A4 4 0 0 1 17 17.5h-.5M12 20v-8M9 14.5l3-3 3 3" />
  </svg>
)
