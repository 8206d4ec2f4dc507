/*
 * Tests that sending feedback doesn't lose text typed in the meantime. `finish` holds the request
 * open until the test has typed, and reopening with the same `note` shows what was kept.
 */
import { expect, test } from 'vitest'
import { notedMeans } from '../../../base/models/testing'
import { createSiteFeedback, newSiteNote } from './site_feedback'

test('what is typed on while a sentence is sent stays, also for the next opening', async () => {
  const { means } = notedMeans()
  const note = newSiteNote()
  let finish: (failure: string | null) => void = () => undefined
  const open = () =>
    createSiteFeedback({
      ...means,
      note,
      company: () => 'SH03',
      send: () => new Promise((answer) => (finish = answer)),
    })
  const { state, submit } = open()
  const send = async (meanwhile: () => void) => {
    const sent = submit()
    meanwhile()
    finish(null)
    await sent
    return open().state.text
  }
  state.text = '供应商说推迟 5 天 '
  // Text changed during sending is kept whole, including the part already sent.
  expect(await send(() => (state.text += '，大客户要换规格'))).toBe(
    '供应商说推迟 5 天 ，大客户要换规格',
  )
  // Unchanged text is cleared.
  expect(await send(() => undefined)).toBe('')
})
