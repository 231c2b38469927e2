export default {
  'nav.ship': ['Shipping', '交付'],
  'nav.me': ['Me', '我的'],
} as const
