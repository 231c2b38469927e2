import { createHash } from 'node:crypto'

/** Only our own scripts, and `alsoScripts`, run in the page; no other site may frame it. */
export const contentPolicy = (alsoScripts: string[]) =>
  [
    `script-src ${["'self'", ...alsoScripts].join(' ')}`,
    "object-src 'none'",
    "base-uri 'none'",
    "frame-ancestors 'self'",
  ].join('; ')

/** The page's inline scripts, as a policy names them. Browsers hash them after they have unified the line ends. */
export const inlineScriptsOf = (html: string) =>
  [...html.replace(/\r\n?/g, '\n').matchAll(/<script\b[^>]*>(.*?)<\/script>/gs)].flatMap(([, script]) =>
    script ? [`'sha256-${createHash('sha256').update(script).digest('base64')}'`] : [],
  )
