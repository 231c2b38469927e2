import type { Person } from '@/core/api/company/participants'

const subject = (kind: Person['kind'], id: string, name: string, avatarBg: string, portrait?: string): Person => ({
  id,
  kind,
  name,
  role: null,
  initial: name.charAt(0),
  avatarBg,
  avatarUrl: portrait ? `/kovra-avatars/${portrait}.jpg` : null,
  status: 'avail',
})

export const LIN = subject('human', 'lin', '林晓', '#3E6D94', 'lib-01')
export const CHEN = subject('human', 'chen', '陈嘉禾', '#3F7568')
export const YAN = subject('agent', 'yan', '阿砚', '#3E6D94')

export const PEOPLE = [
  LIN,
  subject('human', 'zhou', '周然', '#33485C', 'lib-17'),
  CHEN,
  subject('human', 'he', '何小满', '#96566A', 'lib-03'),
  subject('human', 'shen', '沈默', '#6F5C90'),
]

export const EMPLOYEES = [
  YAN,
  subject('agent', 'qing', '青简', '#3C7463'),
  subject('agent', 'mei', '小荷', '#96566A'),
  subject('agent', 'you', '阿釉', '#A4623C'),
  subject('agent', 'shi', '石青', '#6F5C90'),
  subject('agent', 'guan', '管家', '#33485C'),
]
