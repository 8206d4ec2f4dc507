/*
 * Mounts `ai_window.vue` as a Vue app on `#app`, with the theme's styles.
 */
import { createApp } from 'vue'
import ai_window from './ai_window.vue'
import './td/theme.css'

createApp(ai_window).mount('#app')
