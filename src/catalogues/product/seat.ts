export default {
  'seat.title': ['Seats and contract', '席位与合同'],
  'seat.agents': ['Digital employee seats', '数字员工席位'],
  'seat.platformModel': ['Platform-model seats', '平台模型席位'],
  'seat.excludesSteward': ['Not counting the company steward', '不含企业管家'],
  'seat.humans': ['People you can invite', '可邀请成员'],
  'seat.unlimited': ['Unlimited', '不限'],
  'seat.near': ['Nearly full', '接近上限'],
  'seat.full': ['Full', '已满'],
  'seat.period': ['Contract period: {from} to {to} (end date exclusive).', '合同期：{from} 至 {to}（不含截止日）。'],
  'seat.noPeriod': ['No period is recorded for the contract.', '合同没有登记期限。'],
  'seat.sourceTier': ['There is no contract, so seats follow your plan.', '目前没有合同，席位按套餐计算。'],
} as const
