import type { Plugin } from 'vite'

/**
 * A style sheet in the head keeps the page blank until it has come, and with it the mark that `index.html` carries. So
 * on a slow line it steps aside; on a quick one, drawing the mark first would only make the app late.
 */
const STEP_ASIDE = `<script>
  setTimeout(() => {
    for (const sheet of document.querySelectorAll('link[rel="stylesheet"]')) {
      if (sheet.sheet) continue
      sheet.media = 'print'
      sheet.onload = () => { sheet.media = 'all' }
    }
  }, 250)
</script>`

export const stylesAfterMark = (): Plugin => ({
  name: 'styles-after-mark',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler: (html) => html.replace('<link rel="stylesheet"', `${STEP_ASIDE}$&`),
  },
})
