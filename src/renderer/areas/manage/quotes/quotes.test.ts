/*
 * Tests the daily quotes from the stored text up to the edit form. The first part checks that
 * parsing and replacing lines leaves the rest of the text alone and that incomplete responses are
 * rejected. The second part runs the model against `openQuotes`, a fake service whose list can be
 * changed behind the model's back or whose responses can be lost. It shows that saving works on
 * the service's current list and doesn't store a quote twice.
 */
import { expect, test } from 'vitest'
import { createTestDeps, personOf } from '../../../base/model_kit/testing'
import { dataResponse } from '../records/testing'
import { dailyQuoteOf, quoteListOf, quotesOf, withQuote } from './quote_list'
import type { Quote } from './quote_list'
import { createQuotes } from './quotes_model'

const LIST = '# 第一批\r\n\r\n慢慢来|禾|家书|成长|多余\n |没有话\n一起做完'
const wire = (text: string, count = quotesOf(text).length) => ({
  text,
  count,
  items: quotesOf(text).map((quote) => ({ text: quote.text })),
})

test('adding or editing a quote keeps comments, blank lines and other quotes in place', () => {
  const quotes = quotesOf(LIST)
  expect(quotes.map(({ line, text, topic }) => [line, text, topic])).toEqual([
    [2, '慢慢来', '成长'],
    [4, '一起做完', ''],
  ])
  // The bar inside the text would split the field, so it is stored as the full-width ／. Outer
  // spaces are trimmed.
  const fields = { text: ' 今天|也好 ', author: '', source: '', topic: '鼓励' }
  expect(withQuote(LIST, fields, quotes[0] ?? null)?.split('\n')[2]).toBe('今天／也好|||鼓励')
  for (const [list, expected] of [
    ['', '今天／也好|||鼓励'],
    ['早\n', '早\n今天／也好|||鼓励'],
    ['早', '早\n今天／也好|||鼓励'],
  ] as const)
    expect(withQuote(list, fields, null)).toBe(expected)
  // A quote that others have moved is replaced on its new line; a removed quote gives null.
  expect(withQuote(`早\n${LIST}`, fields, quotes[0] ?? null)?.split('\n')[3]).toBe(
    '今天／也好|||鼓励',
  )
  // The old quote isn't in this list, so there is no line to replace, and nothing is appended
  // instead.
  expect(withQuote('早\n午\n晚', fields, quotes[0] ?? null)).toBeNull()
  expect(quoteListOf(wire(LIST))).toBe(LIST)
  // The text holds two quotes, so a count of 3 marks the response as incomplete.
  expect(quoteListOf(wire(LIST, 3))).toBeNull()
})

test.each([
  [
    'is read from the response',
    { day: '2026-03-02', configured: true, quote: { text: '早' } },
    '早',
  ],
  ['is null if no quotes are set up', { day: '2026-03-02', configured: false, quote: null }, null],
  [
    'is rejected if the response lacks the quote field',
    { day: '2026-03-02', configured: false },
    undefined,
  ],
  [
    'is rejected if its date does not exist',
    { day: '2026-02-30', configured: true, quote: { text: '早' } },
    undefined,
  ],
])("today's quote %s", (_, raw, text) => {
  // Null means that no quote is set up; undefined means that the whole response was rejected.
  expect(dailyQuoteOf(raw)?.text).toBe(text)
})

/** A fake service with one list. With `loses`, a save succeeds, but its response is lost. */
async function openQuotes(first: string) {
  const { deps, recorded: toasts } = createTestDeps(personOf('hq'))
  const service = { list: first, sent: [] as string[], loses: false }
  const model = createQuotes({
    ...deps,
    requests: {
      list: () => Promise.resolve(dataResponse(wire(service.list))),
      today: () =>
        Promise.resolve(dataResponse({ day: '2026-03-02', configured: false, quote: null })),
      save(text) {
        service.sent.push(text)
        // The list changes before the reply is chosen, so a lost response (status 0) still leaves
        // the quote stored.
        service.list = text
        return Promise.resolve(
          dataResponse(service.loses ? null : wire(text), service.loses ? 0 : 200),
        )
      },
    },
  })
  await model.list.load()
  const write = (quote: Quote | null, text: string) => {
    model.edit(quote)
    const form = model.state.edited?.form
    if (!form) throw new Error('no form')
    form.fields.text = text
    return form
  }
  return { model, service, toasts, write, texts: () => model.quotes.map(({ text }) => text) }
}

test('a new quote is added to the current list of the service, and an invalid quote is not sent', async () => {
  const { service, toasts, write, texts } = await openQuotes('早')
  const form = write(null, '')
  // Somebody else adds a quote after the form was opened; the save must keep it.
  service.list = '早\n晚'
  // The first three are blank, longer than the 18 characters allowed, and a comment line. Each is
  // stopped before a request is made.
  for (const text of [' ', '一'.repeat(19), '#午', '午']) {
    form.fields.text = text
    await form.save()
  }
  expect(service.sent).toEqual(['早\n晚\n午|||鼓励'])
  expect(texts()).toEqual(['早', '晚', '午'])
  expect(toasts).toEqual(['success: 已加一句'])
})

test('two quotes saved at the same time are both kept', async () => {
  const { write, texts } = await openQuotes('早')
  // Both forms start from the same list. Saves run in turn and each loads the list again, so the
  // second one finds 午 already there.
  await Promise.all([write(null, '午').save(), write(null, '晚').save()])
  expect(texts()).toEqual(['早', '午', '晚'])
})

test.each([
  ['a new quote', null, ['早', '午', '晚']],
  ['an edited quote', 0, ['晚', '午']],
])('%s is saved only once if the first response was lost', async (_, edited, expected) => {
  const { model, service, write, texts } = await openQuotes('早\n午')
  const form = write(edited === null ? null : (model.quotes[edited] ?? null), '夜')
  // The service stores 夜, but the form learns only of a failure and stays open. The next save must
  // find 夜 in the list and replace it with 晚; otherwise a new quote would be added twice, and an
  // edited one would no longer be found.
  service.loses = true
  await form.save()
  expect(form.state.open).toBe(true)
  service.loses = false
  form.fields.text = '晚'
  await form.save()
  expect([form.state.open, texts()]).toEqual([false, expected])
})
