/*
 * Checks how choosing a page updates the shared `store`, with and without navigating.
 */
import { beforeEach, expect, test } from 'vitest'
import { resetStores } from './resets'
import { setPage, setTdPage, store } from './store'

beforeEach(() => {
  resetStores()
  // The reset covers only a person's fields, so page and counter, which outlive it, are set back
  // here.
  Object.assign(store, { page: 'plan', navigationVersion: 0 })
})

test('setPage navigates, remembers the last page and clears the previous focusId and conversation', () => {
  setPage('inbox', { focusId: 7, conversationId: 3 })
  expect(store).toMatchObject({ page: 'inbox', lastPage: 'plan', pageChosen: true, focusId: 7 })

  // `inbox` is already open, so `lastPage` stays `plan` instead of becoming `inbox`.
  setPage('inbox', { auto: true })
  expect(store).toMatchObject({
    lastPage: 'plan',
    pageChosen: false,
    focusId: null,
    aiConversationId: null,
    navigationVersion: 2,
  })
})

test('setTdPage changes the page without navigating', () => {
  setTdPage('tasks')
  expect(store).toMatchObject({ page: 'tasks', pageChosen: true, navigationVersion: 0 })
})
