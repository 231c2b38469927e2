import type { Plugin } from 'vite'

/** A style sheet in the head keeps the page blank until it has come, and with it the mark that `index.html` carries. */
export const stylesAfterMark = (): Plugin => ({
  name: 'styles-after-mark',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler(html) {
      const sheets = html.match(/<link rel="stylesheet"[^>]*>/g) ?? []
      return sheets
        .reduce((page, sheet) => page.replace(sheet, ''), html)
        .replace('</body>', `${sheets.join('')}</body>`)
    },
  },
})
