import { expect, test } from 'vitest'
import { notedMeans, personOf } from '../../../base/models/testing'
import { answer } from '../shared/testing'
import { dailyQuoteOf, quoteListOf, quotesOf, withQuote } from './quote_list'
import { createQuotes } from './quotes_model'

const LIST = '# 第一批\r\n\r\n慢慢来|禾|家书|成长|多余\n |没有话\n一起做完'
const wire = (text: string, count = quotesOf(text).length) => ({
  text,
  count,
  items: quotesOf(text).map((quote) => ({ text: quote.text })),
})

test('quotes keep their place among notes and blank lines', () => {
  const quotes = quotesOf(LIST)
  expect(quotes.map(({ line, text, topic }) => [line, text, topic])).toEqual([
    [2, '慢慢来', '成长'],
    [4, '一起做完', ''],
  ])
  const fields = { text: ' 今天|也好 ', author: '', source: '', topic: '鼓励' }
  expect(withQuote(LIST, fields, quotes[0] ?? null)?.split('\n')[2]).toBe('今天／也好|||鼓励')
  for (const [list, whole] of [
    ['', '今天／也好|||鼓励'],
    ['早\n', '早\n今天／也好|||鼓励'],
    ['早', '早\n今天／也好|||鼓励'],
  ] as const)
    expect(withQuote(list, fields, null)).toBe(whole)
  // Others have written meanwhile: the quote is found where it stands now, or not at all.
  expect(withQuote(`早\n${LIST}`, fields, quotes[0] ?? null)?.split('\n')[3]).toBe(
    '今天／也好|||鼓励',
  )
  expect(withQuote('早\n午\n晚', fields, quotes[0] ?? null)).toBeNull()
  expect(quoteListOf(wire(LIST))).toBe(LIST)
  expect(quoteListOf(wire(LIST, 3))).toBeNull()
})

test.each([
  [{ day: '2026-03-02', configured: true, quote: { text: '早' } }, '早'],
  [{ day: '2026-03-02', configured: false, quote: null }, null],
  [{ day: '2026-03-02', configured: false }, undefined],
  [{ day: '2026-02-30', configured: true, quote: { text: '早' } }, undefined],
])('today’s quote of %j', (raw, text) => {
  expect(dailyQuoteOf(raw)?.text).toBe(text)
})

test('a quote is added to what the service has by now, once it can be shown', async () => {
  const { means, noted } = notedMeans(personOf('hq'))
  const sent: string[] = []
  let kept = '早'
  const model = createQuotes({
    ...means,
    requests: {
      list: () => Promise.resolve(answer(wire(kept))),
      today: () => Promise.resolve(answer({ day: '2026-03-02', configured: false, quote: null })),
      save(text) {
        sent.push(text)
        return Promise.resolve(answer(wire(text)))
      },
    },
  })
  await model.list.load()
  model.edit(null)
  const { form } = model.state
  if (!form) throw new Error('no form')
  kept = '早\n晚'
  for (const text of [' ', '一'.repeat(19), '#午', '午']) {
    form.fields.text = text
    await form.save()
  }
  expect(sent).toEqual(['早\n晚\n午|||鼓励'])
  expect(model.quotes.map(({ text }) => text)).toEqual(['早', '晚', '午'])
  expect(noted).toEqual(['success: 已加一句'])
})
