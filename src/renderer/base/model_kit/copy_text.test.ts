/*
 * Runs `copyText` with recorded toasts and a fake clipboard, checking the returned value, the
 * toast and the written text for each outcome.
 */
import { expect, test } from 'vitest'
import { copyText } from './copy_text'
import { recordToasts } from './testing'

test.each([
  [' 话术 ', true, 'success: 已复制'],
  [' \n', false, 'info: 没有可复制的文字'],
  ['refused', false, 'error: 复制没有成功，请手动选中文字'],
])('copying %j returns %s and shows the toast "%s"', async (text, isCopied, message) => {
  const { recorded, toast } = recordToasts()
  const written: string[] = []
  const write = async (what: string) => {
    if (what === 'refused') throw new Error('not allowed')
    written.push(what)
  }
  expect(await copyText(text, { done: '已复制' }, { write, toast })).toBe(isCopied)
  // The text is written untrimmed: the first case keeps its spaces.
  expect([recorded, written]).toEqual([[message], isCopied ? [text] : []])
})
