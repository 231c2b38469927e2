export default {
  'magents.statusAvail': ['??', '??'],
  'magents.statusWorking': ['??', '??'],
  'magents.statusThinking': ['??', '??'],
  'magents.statusWaiting': ['Waiting on you', '等你回应'],
  'magents.statusResting': ['??', '??'],
} as const
