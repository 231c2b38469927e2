import { useAction } from '@/ui/use-action'
import { describeComponentError } from './errors'

export const useComponentAction = () => useAction(describeComponentError)
