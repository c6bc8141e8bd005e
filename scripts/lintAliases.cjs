// Resolves the import aliases for the linter, so that it knows which folder an import reaches.
const { join } = require('node:path')
const node = require('eslint-import-resolver-node')

const page = join(__dirname, '..', 'src', 'renderer')
const aliases = [
  [/^@platform$/, join(page, 'lib', 'platform', 'desktop')],
  [/^@samples\//, join(page, '..', '..', 'samples') + '/'],
  [/^@\//, `${page}/`],
]

exports.interfaceVersion = 2

exports.resolve = (source, file) => {
  const alias = aliases.find(([name]) => name.test(source))
  const path = alias ? source.replace(alias[0], alias[1]) : source
  return node.resolve(path, file, { extensions: ['.ts', '.tsx', '.d.ts', '.js'] })
}
