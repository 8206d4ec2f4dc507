/*
 * Checks how company codes are converted, named and coloured, including codes that no company has.
 */
import { expect, test } from 'vitest'
import {
  companyColour,
  companyShortName,
  fenxiCompanyOf,
  fenxiViewOf,
  normalizeAiCompany,
  oaCompanyOf,
} from './companies'

// "constructor" and "__proto__" exist on every plain object, so a bare index into the code table
// would find something; they must count as unknown.
test('company codes convert between OA and the analysis site, and unknown codes stay unchanged', () => {
  expect(['SH03', 'suyan', 'group', 'constructor', null].map(fenxiCompanyOf)).toEqual([
    'suyan',
    'suyan',
    'group',
    'constructor',
    null,
  ])
  expect(['motang', 'SH04', '__proto__'].map(oaCompanyOf)).toEqual(['SH04', 'SH04', '__proto__'])
  expect(['SH04', 'lanhe', ''].map(fenxiViewOf)).toEqual(['motang', 'lanhe', 'group'])
})

// Case matters here: "HQ" is the OA code of 岚禾, while "hq" is the analysis site's total for the
// warehouse. A known code wins over the fallback.
test.each([
  ['SH03', '', '素岩'],
  ['HQ', '总店', '岚禾'],
  ['hq', '', '岚禾·自有仓'],
  ['SH09', ' 新店 ', '新店'],
  ['SH09', 'SH09', '未登记公司'],
  ['constructor', '', '未登记公司'],
  [null, ' ', '未登记公司'],
])('the company %s with the fallback "%s" is called %s', (code, fallback, name) => {
  expect(companyShortName(code, fallback)).toBe(name)
})

// "Group" becomes null because only the exact "group" is kept.
test('normalizeAiCompany ignores the letter case of company codes, but not of "group"', () => {
  expect([' sh01 ', 'CHENGXI', 'group', 'Group', 'toString'].map(normalizeAiCompany)).toEqual([
    'chengxi',
    'chengxi',
    'group',
    null,
    null,
  ])
})

test('a company has the same colour under both of its codes, and an unknown company is grey', () => {
  expect(['suyan', 'SH03', 'SH09'].map(companyColour)).toEqual(['#00a870', '#00a870', '#c6c6c6'])
})
