/*
 * Mounts the popup's root component on `#app`; no stylesheet is imported here.
 */
import { createApp } from 'vue'
import popupApp from './popup_app.vue'

createApp(popupApp).mount('#app')
