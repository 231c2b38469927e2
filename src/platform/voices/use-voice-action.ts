import { describeComponentError } from '../components/errors'
import { useConsoleAction } from '../shared/hooks'

export const useVoiceAction = () => useConsoleAction(describeComponentError)
