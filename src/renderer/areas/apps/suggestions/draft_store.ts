/*
 * Creates the one form model and the one assistant model that screens share, so what somebody has
 * typed outlives the screen. The assistant works on the form model itself, so that has to exist
 * first. Both are registered for reset, and text in either one counts as unsent.
 */
import { registerUnsentText } from '../../../base/leave_guards'
import { screenDeps } from '../../../base/model_kit/screen_deps'
import { api } from '../../../base/requests/api'
import { suggestSubmit, track } from '../../../base/requests/usage'
import { registerReset } from '../../../base/resets'
import { store } from '../../../base/store'
import { createDraftAssistant } from './draft_assistant'
import { createSuggestionDraft } from './suggestion_draft'

/** The suggestion that the user is writing or sending. Kept while other screens are open. */
export const suggestionDraft = createSuggestionDraft({
  ...screenDeps,
  // A function, so that a submission reads the store's info at that moment instead of what it held
  // at import.
  info: () => store.info,
  trackSent: () => track(suggestSubmit()),
  requests: {
    options: () => api.get('/api/feedback/options'),
    send: (body) => api.post('/api/feedback', body),
  },
})
registerReset(suggestionDraft.reset)

export const draftAssistant = createDraftAssistant({
  suggestionDraft,
  ask: (body) => api.post('/api/feedback/assist', body),
})
registerReset(draftAssistant.reset)
registerUnsentText(
  '写了一半的建议',
  () => `${suggestionDraft.fullText()}${draftAssistant.state.input}`.trim() !== '',
)
