/*
 * Mounts the window's root component on `#app`, with the kit's theme.
 */
import { createApp } from 'vue'
import ai_window from './ai_window.vue'
import '../../kit/theme.css'

createApp(ai_window).mount('#app')
