export default {
  'nav.ship': ['??', '??'],
  'nav.me': ['??', '??'],
} as const
