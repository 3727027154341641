import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { postLoginDestination } from './useEnterWorkspace'

const component = {}
const router = createRouter({
  history: createMemoryHistory(),
  routes: [
    { path: '/', name: 'home', component, meta: { workspaceType: 'STORE' } },
    { path: '/orders', name: 'orders', component, meta: { workspaceType: 'STORE' } },
    { path: '/factory', name: 'factory-home', component, meta: { workspaceType: 'FACTORY' } },
    { path: '/:unknown(.*)*', component },
  ],
})

test.each([
  { type: 'STORE', redirect: '/orders?tab=ready', destination: '/orders?tab=ready' },
  { type: 'STORE', redirect: undefined, destination: { name: 'home' } },
  { type: 'STORE', redirect: ['/orders', '/orders'], destination: { name: 'home' } },
  { type: 'STORE', redirect: '/nowhere', destination: { name: 'home' } },
  { type: 'FACTORY', redirect: '/orders', destination: { name: 'factory-home' } },
] as const)('$redirect in the workspace $type leads to $destination', ({ type, redirect, destination }) => {
  expect(postLoginDestination(router, type, redirect)).toEqual(destination)
})
