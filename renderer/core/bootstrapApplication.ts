import { createPinia } from 'pinia'
import { createApp } from 'vue'
import { createRouter, createWebHashHistory } from 'vue-router'
import App from './App.vue'
import { onLoginRefused } from './client'
import { routeGuard } from './routeGuard'
import { routes } from './routes'
import { useAuthStore } from './useAuthStore'

export async function bootstrapApplication(): Promise<void> {
  const router = createRouter({ history: createWebHashHistory(), routes })
  router.beforeEach(routeGuard)
  onLoginRefused(() => {
    const auth = useAuthStore()
    if (!auth.isAuthenticated) return
    auth.clearSession()
    void router.push({ name: 'login' })
  })

  const application = createApp(App).use(createPinia()).use(router)
  // Until the first screen is known, the page keeps showing what index.html holds.
  await router.isReady().catch(console.error)
  application.mount('#app')
}
