import { createInterface } from 'node:readline'
import { serve } from './server'
import { createService } from './service'

const port = Number(process.env.OA_SERVICE_PORT ?? 8014)
const service = createService()

const print = (text: string) => console.log(`[service] ${text}`)

/**
 * Sends a random reminder when Enter is pressed. Text typed before becomes its title, and a "!" at
 * the start makes it urgent.
 */
function remindFromTerminal(line: string) {
  const urgent = line.startsWith('!')
  const title = line.replace('!', '').trim()
  service.remind({ ...(urgent && { level: 'urgent' }), ...(title && { title, read_aloud: true }) })
  print('Reminder sent. The client fetches it within a minute.')
}

serve(service).listen(port, '127.0.0.1', () => {
  print(`Sample data at http://127.0.0.1:${String(port)}`)
  print(
    'Press Enter to send a reminder. Type a title first to set it, with ! in front for an urgent one.',
  )
  createInterface({ input: process.stdin }).on('line', remindFromTerminal)
})
