/*
 * Mounts the root component on `#app`, with the theme's styles loaded.
 */
import { createApp } from 'vue'
import app from './app.vue'
import './td/theme.css'

createApp(app).mount('#app')
