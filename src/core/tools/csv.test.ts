/*
 * Checks escaping, missing cells and number formats by comparing the whole CSV text, including the
 * byte order mark and line ends.
 */
import { expect, test } from 'vitest'
import { csvText } from './csv'
import type { CsvOptions } from './csv'
import { fmtNum } from './numbers'

const KEEP_NUMBERS = { keepNumbers: true, lastLineEnd: true }
const MISSING_TEXT = { missing: '暂未提供' }

// The number -5 is escaped like the text, because the check runs after conversion to text. With
// `keepNumbers`, 11 digits get the `="…"` form while 10 digits stay plain, and `+5` is still
// escaped because only a minus sign counts as part of a number.
test.each<[string, CsvOptions, unknown[], string]>([
  [
    'formulas and negative numbers are escaped',
    {},
    ['凉席', '', '  =1', '　@a', '\t甲', '-5'],
    `"凉席","","'  =1","'　@a","'\t甲","'-5"`,
  ],
  [
    'missing cells are empty, and quotes are doubled',
    {},
    [null, undefined, 3, true, '说"好"'],
    '"","","3","true","说""好"""',
  ],
  [
    'missing cells get the given text, and zero is kept',
    { missing: '缺数' },
    [null, 0, '+1'],
    `"缺数","0","'+1"`,
  ],
  [
    'a text that starts with a line break is escaped',
    MISSING_TEXT,
    [null, -5, 2.5, '\n甲'],
    `"暂未提供","'-5","2.5","'\n甲"`,
  ],
  [
    'numbers are formatted with the given function',
    { ...MISSING_TEXT, number: fmtNum },
    [1234.5, -3, NaN, null],
    `"1,234.5","'-3","—","暂未提供"`,
  ],
  [
    'keepNumbers leaves negative numbers unescaped and keeps all digits of long numbers',
    KEEP_NUMBERS,
    ['13800138000', '1380013800', ' -12.5', '-3%', '+5', '-甲', null],
    `="13800138000","1380013800"," -12.5","-3%","'+5","'-甲",""`,
  ],
])('CSV: %s', (_, options, cells, record) => {
  const end = options.lastLineEnd ? '\r\n' : ''
  expect(csvText([['列'], cells], options)).toBe(`\uFEFF"列"\r\n${record}${end}`)
  // A table with only a header gets its final line end under the same option.
  expect(csvText([['列']], options)).toBe(`\uFEFF"列"${end}`)
})
