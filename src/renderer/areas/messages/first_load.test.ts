/*
 * Feeds the summary texts and tiles of four message screens with an inbox that is still loading.
 * Zero counts in that state mean "not known yet", so a screen must show a dash or no value.
 */
import { expect, test } from 'vitest'
import { changesText } from './business/business_changes'
import { nudgeTiles, summaryOf as nudgesText } from './nudges/nudge_rows'
import { streamTiles, summaryOf as streamText } from './received/stream'
import { noticesText, noticeTiles } from './system/system_notices'
import type { MessageList } from './workspace/message_store'
import type { MsgWorkspace } from './workspace/workspace'

const messages: MessageList = {
  items: [],
  total: 0,
  messageCount: 0,
  classes: null,
  classesFailed: '',
  loading: true,
  failed: '',
}
const shown: MsgWorkspace['shown'] = {
  rows: [],
  selected: null,
  unread: 0,
  unreadMessages: 0,
  readOnly: false,
}
const inbox = { messages, shown }

test.each([
  ['received', streamText(messages), streamTiles(inbox)],
  ['business', changesText(inbox), []],
  ['nudges', nudgesText([], messages, true), nudgeTiles([], messages, true)],
  ['system', noticesText(inbox), noticeTiles({ ...inbox, now: 0, version: null })],
])(
  'before the first load, the %s screen shows its figures as missing, not as 0',
  (_, text, tiles) => {
    // The business case has no tiles, so only this check tests it.
    expect(text).toContain('— 件')
    // A text such as '0' is truthy and would remain in the list, failing the test; null is
    // dropped.
    expect(tiles.filter(({ value }) => value)).toEqual([])
  },
)
