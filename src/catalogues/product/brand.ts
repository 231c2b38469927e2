export default {
  'brand.name': ['Kovra', '珂沃'],
  'brand.tagline': ['Human + AI, achieve together', '人与 AI，珂沃以行'],
  'brand.promoTitle': ['Give everyone\nan AI team', '让每个人\n拥有一支 AI 团队'],
  'brand.promoSub': ['Human + AI, achieve together', '人与 AI，珂沃以行'],
  'brand.poster': ['People think,\nAI gets it done', '人有所思\nAI 有所行'],
  'brand.posterEn': ['Human + AI\nachieve together', 'Human + AI\nachieve together'],
} as const
