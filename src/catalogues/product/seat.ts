export default {
  'seat.title': ['Seats and contract', '??'],
  'seat.agents': ['Digital employee seats', '??'],
  'seat.platformModel': ['Platform-model seats', '??'],
  'seat.excludesSteward': ['Not counting the company steward', '??'],
  'seat.humans': ['People you can invite', '??'],
  'seat.unlimited': ['Unlimited', '??'],
  'seat.near': ['Nearly full', '接近上限'],
  'seat.full': ['??', '??'],
  'seat.period': ['Contract period: {from} to {to} (end date exclusive).', '?? {from} {to}'],
  'seat.noPeriod': ['??', '??'],
  'seat.sourceTier': ['??', '??'],
} as const
