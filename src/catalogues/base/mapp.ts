export default {
  'mapp.openingDoc': ['??', '??'],
  'mapp.docUnavailable': ['??', '??'],
  'mapp.docUnavailableBody': ['??', '??'],
  'mapp.docUnavailableClose': ['??', '??'],
} as const
