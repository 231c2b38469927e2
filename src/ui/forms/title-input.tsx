import type { ComponentProps } from 'react'
import { joinClassNames } from '../class-names'
import './title-input.css'

/** A title that is written in place: it looks like a heading until it is pointed at. */
export function TitleInput({ label, className, ...input }: { label: string } & ComponentProps<'input'>) {
  return <input aria-label={label} {...input} className={joinClassNames('kv-title-input', className)} />
}
