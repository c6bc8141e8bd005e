import { basename } from 'node:path'

/**
 * Requires that a file is named after what it exports, without hyphens: `RowName.tsx` for a component, camelCase for
 * everything else.
 *
 * @type {import('eslint').Rule.RuleModule}
 */
export const fileNames = {
  create: (context) => ({
    Program(node) {
      const name = basename(context.filename).replace(/\..*/, '')
      /** @type {string[]} */
      const values = []
      /** @type {string[]} */
      const types = []
      for (const statement of node.body) {
        if (statement.type !== 'ExportNamedDeclaration' || !statement.declaration) continue
        const { declaration } = statement
        const isValue = /^(Variable|Function|Class)/.test(declaration.type)
        const made = declaration.type === 'VariableDeclaration' ? declaration.declarations : [declaration]
        for (const { id } of made) if (id.type === 'Identifier') (isValue ? values : types).push(id.name)
      }
      if ([...values, ...types].includes(name)) return
      // A file is never named after a constant in capitals.
      const almost = values.find((value) => /[a-z]/.test(value) && value.toLowerCase() === name.toLowerCase())
      if (almost) context.report({ node, message: `Name this file exactly like its export, ${almost}.` })
      else if (/^[A-Z]|-/.test(name))
        context.report({
          node,
          message:
            'Only a file that exports something of the same name may begin with a capital. Use no hyphens.',
        })
    },
  }),
}
