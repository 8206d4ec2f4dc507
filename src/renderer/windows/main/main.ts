import { createApp } from 'vue'
import { columns } from '../../routes/catalog'
import { setTdCatalog } from '../../routes/routing'
import app from './app.vue'
import '../../kit/theme.css'

const show = <T extends object>(entry: T) => ({ ...entry, hidden: undefined, unlisted: undefined })

// For developers: `localStorage.oa_all_screens = 1` and a reload show what the catalog hides.
if (import.meta.env.MODE !== 'production' && localStorage.getItem('oa_all_screens') === '1') {
  setTdCatalog(columns.map((column) => ({ ...show(column), tabs: column.tabs.map(show) })))
}

createApp(app).mount('#app')
