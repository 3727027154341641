import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import type { LocationQuery } from 'vue-router'
import { usePermissionStore } from '../core/usePermissionStore'
import type { WorkspaceType } from '../core/workspace'
import { chooseSection, visibleSections } from './sectionChoice'
import { sectionRows } from './sections'

interface User {
  workspace?: WorkspaceType
  held: string[]
  ownsChain?: boolean
}

function sectionsOf({ workspace = 'STORE', held, ownsChain = false }: User) {
  setActivePinia(createPinia())
  const permissions = usePermissionStore()
  permissions.setMenus([{ menu_key: '', auth: held }])
  return visibleSections({ workspace, held: permissions, ownsChain })
}

const everyKey = sectionRows.flatMap(({ STORE, FACTORY }) =>
  [STORE, FACTORY].flatMap(offer => [offer?.posMenuPermission ?? '', ...(offer?.posPermissions ?? [])]),
)

const store = ['laundry_pos_settings_store', 'laundry_store_access_list', 'laundry_store_info']
const chain = ['laundry_pos_settings_store', 'laundry_store_list', 'laundry_store_info']
const account = ['laundry_saas_wallet_overview', 'laundry_saas_wallet_logs']

test.each<User & { who: string; all: string }>([
  {
    who: 'who may do everything',
    held: everyKey,
    all: 'store account wash partner order print sms member staff system',
  },
  {
    who: "a chain's owner",
    held: everyKey,
    ownsChain: true,
    all: 'storeManage account wash partner order print sms member staff system',
  },
  {
    who: 'an owner with the least keys',
    held: chain,
    ownsChain: true,
    all: 'storeManage print system',
  },
  {
    who: 'an owner who may not list stores',
    held: store,
    ownsChain: true,
    all: 'store print system',
  },
  { who: 'one without the menu key', held: store.slice(1), all: 'print system' },
  { who: 'one with half of the keys', held: store.slice(0, 2), all: 'print system' },
  {
    who: "a factory's administrator",
    workspace: 'FACTORY',
    held: ['laundry_factory_info', ...account],
    all: 'store account wash print sms staff system',
  },
  { who: 'a factory worker', workspace: 'FACTORY', held: store, all: 'wash print sms staff system' },
])('$who sees $all', ({ all, ...user }) => {
  const keys = sectionsOf(user).map(({ key }) => key)
  expect(keys.join(' ')).toBe(all)
})

const clerk: User = { held: store }
const owner: User = { held: chain, ownsChain: true }

test.each<{
  user: User
  query: LocationQuery
  shows: string
  to?: LocationQuery
  refused?: string
}>([
  { user: clerk, query: {}, shows: 'store base', to: { section: 'store' } },
  { user: clerk, query: { section: 'store', recharge: '1' }, shows: 'store base' },
  { user: clerk, query: { section: ['print', 'store'] }, shows: 'store base', to: { section: 'store' } },
  { user: clerk, query: { section: 'nowhere' }, shows: 'store base', to: { section: 'store' } },
  {
    user: clerk,
    query: { section: 'account', account_tab: 'service' },
    shows: 'store base',
    to: { section: 'store', account_tab: 'service' },
    refused: 'account',
  },
  {
    user: clerk,
    query: { section: 'storeManage' },
    shows: 'store base',
    to: { section: 'store' },
    refused: 'storeManage',
  },
  { user: owner, query: { section: 'store' }, shows: 'storeManage base', to: { section: 'storeManage' } },
  { user: clerk, query: { section: 'log' }, shows: 'system log', to: { section: 'system', tab: 'log' } },
  { user: clerk, query: { section: 'system', tab: 'update' }, shows: 'system update' },
  { user: clerk, query: { section: 'system', tab: 'nowhere' }, shows: 'system base' },
  { user: clerk, query: { section: 'print', tab: 'log' }, shows: 'print base' },
])('$query shows $shows', ({ user, query, shows, to, refused = '' }) => {
  const choice = chooseSection(query, sectionsOf(user))
  expect(`${choice.section?.key} ${choice.systemTab}`).toBe(shows)
  expect(choice.rewritten).toEqual(to)
  expect(choice.refused).toBe(refused)
})
