export default {
  'magents.statusAvail': ['Available', '空闲'],
  'magents.statusWorking': ['Working', '处理中'],
  'magents.statusThinking': ['Thinking', '思考中'],
  'magents.statusWaiting': ['Waiting on you', '等你回应'],
  'magents.statusResting': ['Resting', '休息中'],
} as const
