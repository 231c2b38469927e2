import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { Plugin } from 'vite'

/** Two things that the RFB package needs before it fits our build. Its version is pinned for their sake. */
export function rfbPackage(): Plugin {
  const core = dirname(createRequire(import.meta.url).resolve('@novnc/novnc'))
  return {
    name: 'rfb-package',
    // It doesn't export its translator of keys.
    config: () => ({ resolve: { alias: { '@novnc/keyboard': join(core, 'input/keyboard.js') } } }),
    // A top-level await anywhere cuts the first load into more files. This one only finds out about H.264.
    transform: {
      filter: { id: /novnc\/core\/util\/browser\.js$/ },
      handler: (code) => ({ code: code.replace('await _checkWebCodecsH264DecodeSupport()', 'false'), map: null }),
    },
  }
}
