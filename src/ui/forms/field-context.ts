import { type AriaAttributes, createContext, use } from 'react'

export const FieldContext = createContext<Pick<AriaAttributes, 'aria-describedby' | 'aria-invalid'>>({})

/** What a control spreads on itself, to be tied to the hint and the error of the `FormField` round it. */
export const useFieldAria = () => use(FieldContext)
