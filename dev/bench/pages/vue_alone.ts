/*
 * Shows one paragraph through Vue, under the id that `speed.bench.ts` awaits.
 */
import { createApp, h } from 'vue'

createApp({ render: () => h('p', { id: 'content' }, '只有框架') }).mount('#app')
