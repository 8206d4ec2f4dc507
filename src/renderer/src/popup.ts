/*
 * Mounts the popup's root component on `#app`, with the theme's styles.
 */
import { createApp } from 'vue'
import popupApp from './popup_app.vue'
import './td/theme.css'

createApp(popupApp).mount('#app')
