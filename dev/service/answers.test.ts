/** The client's own readers get what this service answers. */
import { expect, test } from 'vitest'
import { kept, obj } from '../../src/core/readers'
import { readMessage } from '../../src/host/reminders/messages'
import { readDashboard } from '../../src/renderer/src/libs/dashboard_answer'
import { parseCompanies } from '../../src/renderer/src/libs/home/companies'
import { parseHomeToday } from '../../src/renderer/src/libs/home/home_today'
import { parseHomeV4 } from '../../src/renderer/src/libs/home/home_v4'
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

test.each(['hq', 'boss', 'operator', 'service'])('%s gets a whole home page', (person) => {
  const ask = openService().as(person)
  const sections: Record<string, unknown> = {
    ...parseHomeToday(ask('GET /api/home/today')),
    ...parseHomeV4(ask('GET /api/home/v4')),
  }
  const states = kept(Object.values(sections), obj).map(({ state, data }) => [state, data !== null])
  expect(states).toEqual(Array.from({ length: 16 }, () => ['ok', true]))
  expect(parseCompanies(ask('GET /api/home/companies')).items).toHaveLength(person === 'hq' ? 5 : 1)

  for (const block of [
    '',
    '&block=promo_increment,promo_budget,dist_churn,freshness,feedback,digest,report',
  ]) {
    const data = ask(`GET /api/home/v4/dashboard?period=7d&caliber=shipped${block}`)
    const answer = readDashboard(
      { ok: true, status: 200, data, error: null, noAudioReason: null },
      'group',
      ['companies'],
    )
    expect([Object.keys(answer.blocks).length, answer.problem]).toEqual([block ? 8 : 6, null])
  }
})
