import { readFile } from 'node:fs/promises'
import { type Plugin, parseSync } from 'vite'

/** `slots.ts?names` is the list of the slots that a table fills, without the addresses of all their code. */
export function slotNames(): Plugin {
  return {
    name: 'slot-names',
    enforce: 'pre',
    load: {
      filter: { id: /\/slots\.ts\?names$/ },
      async handler(id) {
        const file = id.replace('?names', '')
        this.addWatchFile(file)
        const { body } = parseSync(file, await readFile(file, 'utf8')).program
        const exported = body.find((node) => node.type === 'ExportDefaultDeclaration')?.declaration
        const table = exported?.type === 'TSSatisfiesExpression' ? exported.expression : undefined
        const refuse = () => this.error(`${file} must be \`export default { Name: loader, … } satisfies SlotTable\`.`)
        if (table?.type !== 'ObjectExpression') return refuse()
        const names = table.properties.map((row) =>
          row.type === 'Property' && row.key.type === 'Identifier' && !row.computed ? row.key.name : refuse(),
        )
        return `export default ${JSON.stringify(names)}`
      },
    },
  }
}
