import { fileURLToPath } from 'node:url'
import ts from 'typescript'
import { expect, test } from 'vitest'
import type { MenuNode } from '../../renderer/api/account'
import { roles } from './accounts/roles'
import { domains } from './domains'
import { anyone, owner, type Routes } from './frame'
import { seedState } from './state'

/** The repository's folder with slashes, on Windows, too, since the compiler writes paths like that. */
const root = fileURLToPath(new URL('../..', import.meta.url)).replaceAll('\\', '/')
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

const nameOf = (method: string, path: string) => `${method.toUpperCase()} ${path.replace(/\$\{[^}]*\}|:\w+/g, '*')}`

/**
 * The requests or routes in a folder, with what they send and answer. They are found by their calls of such functions.
 */
function exchanges(folder: string, callee: RegExp, read: (call: ts.CallExpression) => Omit<Exchange, 'name'>) {
  const found: Exchange[] = []
  const visit = (node: ts.Node): void => {
    ts.forEachChild(node, visit)
    if (!ts.isCallExpression(node)) return
    const verb = callee.exec(node.expression.getText())?.[1]
    // Only a literal is a path. Lists call the function that reads them `getPage`, too.
    const path = /^['`](.+)['`]$/.exec(node.arguments[0]?.getText() ?? '')?.[1]
    if (!verb || !path) return
    const method = { getPage: 'get', download: 'get', upload: 'post', del: 'delete' }[verb] ?? verb
    found.push({ name: nameOf(method, path), ...read(node) })
  }
  for (const file of program.getSourceFiles()) if (file.fileName.startsWith(root + folder)) visit(file)
  return found
}

/** The routes that the running back-end has, with the permissions that they need. */
function registered() {
  const found: { name: string; keys: string[] }[] = []
  const on = (method: string) => (path: string, key: unknown) => {
    found.push({ name: nameOf(method, path), keys: typeof key === 'function' ? [] : ([key].flat() as string[]) })
  }
  const recorder = { get: on('get'), post: on('post'), put: on('put'), del: on('delete') }
  const routes = { admin: recorder, open: recorder, published: recorder, app: recorder } as unknown as Routes
  const state = seedState()
  for (const register of domains.flatMap(domain => domain.routes)) register(routes, state)
  return found
}

const requestCall = /^(get|getPage|post|put|del|download|upload)$/

const awaited = (type?: ts.Type) => type && checker.getAwaitedType(type)

test('every route has its request in the program, whose body it understands and which understands its answer', () => {
  const requests = exchanges('renderer', requestCall, call => ({
    body: call.arguments[1] && checker.getTypeAtLocation(call.arguments[1]),
    answer: awaited(checker.getTypeAtLocation(call)),
  }))
  const routes = exchanges('dev/backend', /^(?:admin|open)\.(get|post|put|del)$/, call => {
    const [signature] = checker.getTypeAtLocation(call.arguments.at(-1) ?? call).getCallSignatures()
    const [parameter] = signature?.parameters ?? []
    const body = parameter && checker.getTypeOfSymbol(parameter).getProperty('body')
    return { body: body && checker.getTypeOfSymbol(body), answer: awaited(signature?.getReturnType()) }
  })

  /** Whether a value of type `from` can be used where `to` is expected. */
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
})

test('every request has its route', () => {
  const routes = registered().map(({ name }) => name.split('/'))
  const requests = exchanges('renderer', requestCall, () => ({})).map(({ name }) => name)
  const hasRoute = (request: string[]) =>
    routes.some(
      route =>
        route.length === request.length && route.every((part, at) => part === request[at] || request[at] === '*'),
    )
  expect(requests).toContain('GET laundry/order/*')
  expect(requests.filter(name => !hasRoute(name.split('/')))).toEqual([])
})

test('every permission key has a holder', () => {
  const held = new Set<string>()
  const hold = ({ menu_key, auth = [], children = [] }: MenuNode): void => {
    for (const key of [menu_key, ...auth]) held.add(key)
    children.forEach(hold)
  }
  for (const { menus } of roles) menus.forEach(hold)

  const files = ts.sys.readDirectory(`${root}renderer`, ['.ts', '.vue'], ['**/*.test.ts'])
  const ofScreens = files.flatMap(file =>
    [...(ts.sys.readFile(file) ?? '').matchAll(/['"`]((?:laundry|auth|sms)_\w+)/g)].map(([, key = '']) => key),
  )
  const ofRoutes = registered().flatMap(({ keys }) => keys)
  expect(ofScreens).toContain('laundry_order_list')
  expect(ofScreens.filter(key => !held.has(key))).toEqual([])
  expect(ofRoutes.filter(key => key !== anyone && key !== owner && !held.has(key))).toEqual([])
})
