import { registerWords } from '../../../base/leaving'
import { screenMeans } from '../../../base/models/screen_means'
import { api } from '../../../base/requests/api'
import { suggestSubmit, track } from '../../../base/requests/usage'
import { registerReset } from '../../../base/resets'
import { store } from '../../../base/store'
import { createDrafting } from './drafting'
import { createWriting } from './writing'

/** What the person of this page is writing, or has on its way. */
export const writing = createWriting({
  ...screenMeans,
  info: () => store.info,
  noteSent: () => track(suggestSubmit()),
  requests: {
    options: () => api.get('/api/feedback/options'),
    send: (body) => api.post('/api/feedback', body),
  },
})
registerReset(writing.reset)

export const drafting = createDrafting({
  writing,
  ask: (body) => api.post('/api/feedback/assist', body),
})
registerReset(drafting.reset)
registerWords('写了一半的建议', () => `${writing.words()}${drafting.state.input}`.trim() !== '')
