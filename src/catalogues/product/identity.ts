export default {
  'identity.agent': ['Digital staff', '数字员工'],
  'identity.departed': ['Offboarded', '已停用'],
} as const
