import { serve } from './server'
import { createService } from './service'

const port = Number(process.env.OA_SERVICE_PORT ?? 8014)

serve(createService()).listen(port, '127.0.0.1', () => {
  console.log(`[service] sample data on http://127.0.0.1:${String(port)}`)
})
