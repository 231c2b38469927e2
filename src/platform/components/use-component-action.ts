import { useRequest } from '@/ui/use-request'
import { describeComponentError } from './errors'

export const useComponentAction = () => useRequest(describeComponentError)
