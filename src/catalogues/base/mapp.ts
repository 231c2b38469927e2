export default {
  'mapp.openingDoc': ['Opening document…', '正在打开文档…'],
  'mapp.docUnavailable': ['Document unavailable', '文档不可用'],
  'mapp.docUnavailableBody': ['This artifact may have been deleted or moved out of this workspace.', '此文档可能已被删除或移出此工作区。'],
  'mapp.docUnavailableClose': ['Close', '关闭'],
} as const
