import { createApp } from 'vue'
import gallery from './gallery.vue'
import '../../kit/theme.css'

createApp(gallery).mount('#app')
