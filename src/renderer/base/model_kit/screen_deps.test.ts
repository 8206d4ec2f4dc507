/*
 * Switches the company in the top bar and reads the same `view` object each time, so the mapping
 * must also stay live; 'group' becomes an empty code.
 */
import { afterEach, expect, test } from 'vitest'
import { resetTdView, setTdCompany, setTdShop } from '../top_bar_state/td_view'
import { screenDeps } from './screen_deps'

afterEach(resetTdView)

test('a screen gets the company of the top bar as the OA service’s code, and the shop', () => {
  const { view } = screenDeps
  const seen = ['group', 'suyan', 'lanhe'].map((company) => {
    setTdCompany(company)
    return view.company
  })
  setTdShop('tm_a')
  expect([seen, view.shop]).toEqual([['', 'SH03', 'HQ'], 'tm_a'])
})
