/*
 * Checks what a field note keeps while it is being sent and which company it goes to. The draft
 * lives in an object outside the form, so a second form created with the same object sees the text
 * left by the first.
 */
import { expect, test } from 'vitest'
import { createTestDeps } from '../../../base/model_kit/testing'
import { createFieldNote, emptyFieldNote } from './field_note'

test('text typed while a field note is being sent is kept when the form reopens', async () => {
  const { deps } = createTestDeps()
  const note = emptyFieldNote()
  let finish: (failure: string | null) => void = () => undefined
  const open = () =>
    createFieldNote({
      ...deps,
      note,
      company: () => 'SH03',
      send: () => new Promise((resolve) => (finish = resolve)),
    })
  const { state, submit, write } = open()
  const send = async (duringRequest: () => void) => {
    // `submit` must call `send` before it first waits; otherwise `finish` would still be the
    // earlier function and the await below would never end.
    const sent = submit()
    duringRequest()
    finish(null)
    await sent
    return open().state.text
  }
  write('供应商说推迟 5 天 ')
  expect(await send(() => write(`${state.text}，大客户要换规格`))).toBe(
    '供应商说推迟 5 天 ，大客户要换规格',
  )
  // Nothing was typed during this request, so success clears the draft.
  expect(await send(() => undefined)).toBe('')
})

test('a field note is sent for the company that was chosen when the user began to write', async () => {
  const { deps } = createTestDeps()
  const sent: string[] = []
  let company = 'SH03'
  const { about, submit, write } = createFieldNote({
    ...deps,
    company: () => company,
    send: (_, to) => Promise.resolve((sent.push(to), null)),
  })
  write('供应商说')
  company = 'SH04'
  write('供应商说推迟 5 天')
  // Still SH03, as the note was begun before the switch to SH04.
  const companies = [about()]
  await submit()
  companies.push(about())
  write('大客户要换规格')
  await submit()
  expect([sent, companies]).toEqual([
    ['SH03', 'SH04'],
    ['SH03', 'SH04'],
  ])
})
