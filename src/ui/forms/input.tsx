import type { ComponentProps } from 'react'
import { joinClassNames } from '../class-names'

interface FieldLook {
  invalid?: boolean
  inputSize?: 'md' | 'sm'
  className?: string
}

const lookOf = ({ invalid, inputSize, className }: FieldLook) => ({
  ...(invalid && { 'aria-invalid': true }),
  className: joinClassNames('kv-input', inputSize === 'sm' && 'kv-input-small', className),
})

export function Input({ invalid, inputSize, className, ...input }: FieldLook & ComponentProps<'input'>) {
  return <input {...input} {...lookOf({ invalid, inputSize, className })} />
}

export function TextArea({ invalid, inputSize, className, ...area }: FieldLook & ComponentProps<'textarea'>) {
  return <textarea {...area} {...lookOf({ invalid, inputSize, className })} />
}
