/** The client's own readers get what this service answers. */
import { expect, test } from 'vitest'
import { readMessage } from '../../src/host/reminders/messages'
import { visibleMenuKeysOf } from '../../src/renderer/src/libs/menu_keys'
import { parseVisibility } from '../../src/renderer/src/libs/visibility'
import { PEOPLE } from './data/people'
import { openService } from './testing'

test.each(PEOPLE.map(({ key }) => key))('%s gets answers that the client can read', (person) => {
  const ask = openService().as(person)
  const menus = parseVisibility(ask('GET /api/auth/visibility'))?.menus
  expect(menus).toEqual(visibleMenuKeysOf(ask('GET /api/client/entries')))
  expect(menus?.length === 0).toBe(person === 'none')

  const { items } = ask<{ items: unknown[] }>('GET /api/hub/inbox')
  expect(items.filter((item) => readMessage(item) === null)).toEqual([])
})
