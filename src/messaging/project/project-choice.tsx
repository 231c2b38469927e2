import type { Project } from '@/core/api/work/projects'
import { ColorSwatch } from '@/ui/color-swatch'
import type { Choice } from '@/ui/segments'

/** A project as a chip. */
export const projectChoice = ({ id, name, description, color }: Project): Choice<string> => ({
  key: id,
  title: description || name,
  color,
  label: (
    <>
      <ColorSwatch color={color} size={8} />
      <span className="kv-cut max-w-40">{name}</span>
    </>
  ),
})
