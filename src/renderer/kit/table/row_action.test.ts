import { expect, test } from 'vitest'
import { foldActions } from './row_action'

test.each([
  [2, 2, ['a', 'b']],
  [3, 2, ['a', 'b', 'more: c']],
  [3, 1, ['a', 'more: b c']],
])(
  '%i actions, of which at most %i may be buttons, are shown as %j',
  (count, maxButtons, expected) => {
    const actions = ['a', 'b', 'c'].slice(0, count).map((key) => ({ key, label: key }))
    const buttons = foldActions(actions, maxButtons).map(({ key, choices }) =>
      choices ? `${key}: ${choices.map((choice) => choice.key).join(' ')}` : key,
    )
    expect(buttons).toEqual(expected)
  },
)
