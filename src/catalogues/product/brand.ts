export default {
  'brand.name': ['Kovra', '珂沃'],
  'brand.tagline': ['??', '??'],
  'brand.promoTitle': ['??', '??'],
  'brand.promoSub': ['??', '??'],
  'brand.poster': ['??', '??'],
  'brand.posterEn': ['??', '??'],
} as const
