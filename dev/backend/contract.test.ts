import { fileURLToPath } from 'node:url'
import ts from 'typescript'
import { expect, test } from 'vitest'

const root = fileURLToPath(new URL('../..', import.meta.url))
const { config } = ts.readConfigFile(`${root}tsconfig.json`, ts.sys.readFile)
const { options } = ts.parseJsonConfigFileContent(config, ts.sys, root)
const [api = [], core = []] = ['api', 'core'].map(name =>
  ts.sys.readDirectory(`${root}renderer/${name}`, ['.ts'], ['**/*.test.ts']),
)
const program = ts.createProgram([...api, ...core, `${root}dev/backend/domains.ts`], options)
const checker = program.getTypeChecker()

interface Exchange {
  /** "GET laundry/order/*" */
  name: string
  body?: ts.Type
  answer?: ts.Type
}

/** What a folder's calls of such functions send and get. */
function exchanges(folder: string, callee: RegExp, read: (call: ts.CallExpression) => Omit<Exchange, 'name'>) {
  const found: Exchange[] = []
  const visit = (node: ts.Node): void => {
    ts.forEachChild(node, visit)
    if (!ts.isCallExpression(node)) return
    const verb = callee.exec(node.expression.getText())?.[1]
    const path = node.arguments[0]?.getText().slice(1, -1)
    if (!verb || !path) return
    const method = { download: 'get', upload: 'post', del: 'delete' }[verb] ?? verb
    found.push({ name: `${method.toUpperCase()} ${path.replace(/\$\{[^}]*\}|:\w+/g, '*')}`, ...read(node) })
  }
  for (const file of program.getSourceFiles()) if (file.fileName.startsWith(root + folder)) visit(file)
  return found
}

const awaited = (type?: ts.Type) => type && checker.getAwaitedType(type)

test(
  'every route has its request in the program, whose body it understands and which understands its answer',
  { timeout: 30_000 },
  () => {
    const requests = exchanges('renderer', /^(get|post|put|del|download|upload)$/, call => ({
      body: call.arguments[1] && checker.getTypeAtLocation(call.arguments[1]),
      answer: awaited(checker.getTypeAtLocation(call)),
    }))
    const routes = exchanges('dev/backend', /^(?:admin|open)\.(get|post|put|del)$/, call => {
      const [signature] = checker.getTypeAtLocation(call.arguments.at(-1) ?? call).getCallSignatures()
      const [parameter] = signature?.parameters ?? []
      const body = parameter && checker.getTypeOfSymbol(parameter).getProperty('body')
      return { body: body && checker.getTypeOfSymbol(body), answer: awaited(signature?.getReturnType()) }
    })

    /** `from` arrives where `to` is expected. */
    const fits = (from?: ts.Type, to?: ts.Type) =>
      !from || !to || (to.flags & ts.TypeFlags.Void) !== 0 || checker.isTypeAssignableTo(from, to)
    const text = (type?: ts.Type) => type && checker.typeToString(type)
    const complaints = routes.flatMap(({ name, ...route }) => {
      const asking = requests.filter(request => request.name === name)
      if (!asking.length) return `${name}: nobody asks this`
      return asking.flatMap(request => [
        ...(name.startsWith('GET') || fits(request.body, route.body)
          ? []
          : [`${name}: sent ${text(request.body)}, read ${text(route.body)}`]),
        ...(fits(route.answer, request.answer)
          ? []
          : [`${name}: answered ${text(route.answer)}, expected ${text(request.answer)}`]),
      ])
    })
    expect(complaints).toEqual([])
  },
)
