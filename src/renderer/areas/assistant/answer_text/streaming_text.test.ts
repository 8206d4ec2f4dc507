/*
 * Compares a reader that has seen a text grow with a single parse of the whole text, using random
 * sequences of fragments that open, close or break blocks.
 */
import { expect, test } from 'vitest'
import { blocksOf, createTextReader } from './streaming_text'

const PIECES = [
  '\n',
  '\n',
  '\n\n',
  '\r\n',
  '  ',
  '```',
  '```sql\n',
  '`',
  '|',
  '| 利润 | 12 |\n',
  '|--|--|\n',
  '**',
  '**下一步**',
  '- ',
  '1. ',
  '2、',
  '# ',
  '> ',
  '一、',
  '【结论】',
  '。',
  '：',
  '利润减少 5%',
  '[E-12]',
  '[看](https://a.cn/1)',
  '表中 2 个数未核实',
  '注：',
  '---',
]

/** A random number generator with a seed, so that each run of the test is the same. */
function createDice(seed: number) {
  let state = seed
  return (sides: number) => {
    // The product stays far below 2^53, so the remainder is exact, and a nonzero seed below the
    // prime modulus never leads to 0.
    state = (state * 48_271) % 2_147_483_647
    return state % sides
  }
}

test('parsing a text piece by piece gives the same blocks as parsing it at once', () => {
  const roll = createDice(7)
  for (let run = 0; run < 4000; run += 1) {
    const read = createTextReader()
    let text = ''
    for (let piece = 0; piece < 14; piece += 1) {
      text += PIECES[roll(PIECES.length)] ?? ''
      // The result is ignored, but the call moves the reader's settled position, which the final
      // call builds on.
      read(text, true)
    }
    expect(read(text, false), JSON.stringify(text)).toEqual(blocksOf(text))
  }
})
