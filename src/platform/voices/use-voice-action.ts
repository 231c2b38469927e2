import { describeComponentError } from '../components/errors'
import { useAction } from '../shared/hooks'

export const useVoiceAction = () => useAction(describeComponentError)
