import { createPinia } from 'pinia'
import { createApp } from 'vue'
import 'element-plus/dist/index.css'
import './theme.css'
import App from './core/App.vue'

createApp(App).use(createPinia()).mount('#app')
