/*
 * Checks the setters of the top bar's filters through `tdView`, and the notes about filters that a
 * panel ignores. The filters are module state shared by the tests, so each test relies on the
 * reset after the previous one.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { fixedNotes, setTdPageSwitches } from './fixed_notes'
import { resetTdView, setTdCaliber, setTdCompany, setTdPeriod, setTdShop, tdView } from './td_view'

afterEach(() => {
  // The stubbed storage has to go first: `resetTdView` reads the caliber from storage again, and
  // would otherwise carry 'orders_paid' over into the next test.
  vi.unstubAllGlobals()
  resetTdView()
})

test('tdView.key changes with each filter, but not for a period that is not offered', () => {
  const keys = [tdView.key]
  const change = (run: () => void) => {
    run()
    keys.push(tdView.key)
  }
  change(() => setTdCompany('suyan'))
  change(() => setTdShop('tm_flag2'))
  change(() => setTdCaliber('orders_paid'))
  change(() => setTdPeriod('month'))
  expect(new Set(keys).size).toBe(5)
  // '14d' is not among the offered periods, so the period stays 'month' and the sixth key equals
  // the fifth.
  change(() => setTdPeriod('14d'))
  expect(keys[5]).toBe(keys[4])
  setTdCompany('group')
  expect([tdView.company, tdView.shop]).toEqual(['group', ''])
})

test('resetTdView resets the period, but keeps the stored caliber (口径)', () => {
  const storage = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: (key: string, text: string) => storage.set(key, text),
  })
  setTdCaliber('orders_paid')
  setTdPeriod('today')
  resetTdView()
  expect([tdView.caliber, tdView.period]).toEqual(['orders_paid', '7d'])
})

test('fixedNotes lists only the ignored filters that would make a difference to the panel', () => {
  const fixed =
    'company=页面自带公司筛选; period=最新数据日;shop=公司合计; caliber=发货; __proto__=x'
  setTdPageSwitches('-company')
  expect(fixedNotes(fixed)).toEqual([])
  setTdCompany('suyan')
  expect(fixedNotes(fixed)).toEqual(['不分公司（页面自带公司筛选）'])
  setTdPageSwitches('period shop caliber __proto__')
  // Set after the company, because `setTdCompany` clears the shop.
  setTdShop('tm_flag2')
  setTdCaliber('orders_paid')
  expect(fixedNotes(fixed)).toEqual([
    '不分公司（页面自带公司筛选）',
    '固定最新数据日',
    '不分店铺（公司合计）',
    '只有发货口径',
  ])
})
