import { Button } from '../../button'
import { Specimen, useSample } from '../section'

const VARIANTS = ['primary', 'plain', 'ghost', 'danger', 'ghost-danger'] as const

export function Section() {
  const label = useSample()('Create', '创建')
  return VARIANTS.map((variant) => (
    <Specimen key={variant} name={`Button, ${variant}`}>
      <Button variant={variant}>{label}</Button>
    </Specimen>
  ))
}
