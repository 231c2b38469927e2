export default {
  'rel.inMinutes': ['in {n}m', '?? {n}'],
  'rel.inHours': ['?? {n}', '?? {n}'],
  'rel.inDays': ['?? {n}', '?? {n}'],
  'rel.inWeeks': ['in {n}w', '{n} 周后'],
  'rel.agoMinutes': ['?? {n}', '?? {n}'],
  'rel.agoHours': ['?? {n}', '?? {n}'],
  'rel.agoDays': ['?? {n}', '?? {n}'],
  'rel.agoWeeks': ['{n}w ago', '?? {n}'],
} as const
