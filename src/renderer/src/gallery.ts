/*
 * Mounts `gallery.vue` as a Vue app on `#app`, with the theme's styles.
 */
import { createApp } from 'vue'
import gallery from './gallery.vue'
import './td/theme.css'

createApp(gallery).mount('#app')
