import { ElMessage, provideGlobalConfig } from 'element-plus'
import zhCn from 'element-plus/es/locale/lang/zh-cn'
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
  onLoginRefused(async () => {
    useAuthStore().clearSession()
    await router.push({ name: 'login' }).catch(reportError)
    // Comes after the refused requests' own messages. `grouping`: if one says the same, no second message appears.
    setTimeout(() => ElMessage.warning({ message: '登录已失效，请重新登录', grouping: true }))
  })

  const application = createApp(App)
  // Set before any message is shown: the first one would otherwise leave all questions in English.
  provideGlobalConfig({ locale: zhCn, size: 'large', dialog: { alignCenter: true } }, application, true)
  application.use(createPinia()).use(router)
  // Vue's production build would only log errors of handlers and rendering.
  application.config.errorHandler = error => reportError(error)
  // Until the first screen is known, the page keeps showing what index.html holds.
  await router.isReady().catch(console.error)
  application.mount('#app')
}
