import { type ClassValue, clsx } from 'clsx'
import { createTailwindMerge } from 'tailwind-merge'

const anyValue = () => true

/** Each prefix is a group of its own, whatever value follows it. */
const MEASURES = 'p px py pt pr pb pl m mx my mt mr mb ml gap gap-x gap-y w min-w max-w h min-h max-h basis grid-cols'
const ALIGNMENTS = 'items self justify justify-items justify-self'

// Only the utilities that say where a thing stands: the merger's own table of all of them weighs 5 kB more.
const mergeUtilities = createTailwindMerge(() => ({
  cacheSize: 500,
  theme: {},
  classGroups: {
    ...Object.fromEntries(`${MEASURES} ${ALIGNMENTS}`.split(' ').map((prefix) => [prefix, [{ [prefix]: [anyValue] }]])),
    display: ['block', 'inline', 'flex', 'grid', 'contents', 'hidden'],
    position: ['static', 'relative', 'absolute', 'fixed'],
    flex: ['flex-1', 'flex-none'],
    direction: ['flex-row', 'flex-col'],
  },
  conflictingClassGroups: {
    p: ['px', 'py', 'pt', 'pr', 'pb', 'pl'],
    px: ['pr', 'pl'],
    py: ['pt', 'pb'],
    m: ['mx', 'my', 'mt', 'mr', 'mb', 'ml'],
    mx: ['mr', 'ml'],
    my: ['mt', 'mb'],
    gap: ['gap-x', 'gap-y'],
  },
  conflictingClassGroupModifiers: {},
  orderSensitiveModifiers: [],
}))

/** Joins the truthy class names. Of two utilities that conflict, the later one stays. */
export const joinClassNames = (...names: ClassValue[]) => mergeUtilities(clsx(names))
