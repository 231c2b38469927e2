import type { ComponentProps } from 'react'
import { joinClassNames } from '../class-names'
import { useFieldAria } from './field-context'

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
  return <input {...useFieldAria()} {...input} {...lookOf({ invalid, inputSize, className })} />
}

export function TextArea({ invalid, inputSize, className, ...area }: FieldLook & ComponentProps<'textarea'>) {
  return <textarea {...useFieldAria()} {...area} {...lookOf({ invalid, inputSize, className })} />
}
