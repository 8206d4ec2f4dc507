/** Simulates five working days: the service fails at times, and the computer sleeps. */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { errorResponse } from '../../shared/testing'
import { createClient, MINUTE } from './testing'

const DAYS = 5
const DAY_MINUTES = 10 * 60

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 4, 4, 8) })
})
afterEach(() => {
  vi.useRealTimers()
})

test('over five days each reminder is announced once and counted, and returns on time after a snooze', async () => {
  const client = createClient()
  const { service } = client
  // A seeded random generator, so that every run is the same.
  let seed = 20_260
  const chance = () => (seed = (seed * 48_271) % 2_147_483_647) / 2_147_483_647
  const happens = (share: number) => chance() < share
  const pick = <T>(...choices: T[]) => choices[Math.floor(chance() * choices.length)] as T

  /** The ids of the reminders announced since the login. */
  const announced = new Set<number>()
  /** The ids of the reminders that are now in the popup. */
  const shown = new Set<number>()
  /** When each snoozed reminder is due, by its id. */
  const postponed = new Map<number, number>()
  const totals = { announced: 0, summaries: 0, returned: 0 }
  let down = 0

  function simulateMinute() {
    if (happens(0.15)) service.add({ level: pick('urgent', 'normal'), voice_auto: happens(0.8) })
    if (happens(0.01)) for (let left = 8; left > 0; left -= 1) service.add()
    const unread = service.unread().map(({ id }) => id)
    if (happens(0.1)) service.read(pick(...unread))
    // Keeps fewer than 50 messages unread, as the client loads only the newest 50.
    unread.slice(0, -35).forEach(service.read)
    if (happens(0.01)) down = pick(1, 5, 40)
    if (happens(0.01)) client.sleep(pick(3, 20, 90))
  }

  /** Checks the popup, the counts and the sounds after a minute in which the service worked. */
  function checkMinute() {
    const unread = new Set(service.unread().map(({ id }) => id))
    const popped = service.requests.splice(0).flatMap((row) => {
      const [, ids = ''] = /delivered \{"ids":\[([\d,]+)/.exec(row) ?? []
      return ids.split(',').filter(Boolean).map(Number)
    })
    const returned = [...postponed].filter(([, due]) => due <= Date.now()).map(([id]) => id)
    expect(popped.filter((id) => announced.has(id))).toEqual([])
    popped.forEach((id) => announced.add(id))
    returned.forEach((id) => postponed.delete(id))
    for (const id of [...popped, ...returned]) shown.add(id)
    for (const id of shown) if (!unread.has(id)) shown.delete(id)

    expect([...unread].filter((id) => !announced.has(id))).toEqual([])
    expect(client).toMatchObject({ open: shown.size > 0, unread: unread.size })
    if (client.open) {
      expect(client.popup).toMatchObject({ total: shown.size, unreadCount: unread.size })
    }
    const summaries = client.spoken.splice(0).filter((text) => text.endsWith('条'))
    if (returned.length === 0) expect(summaries).toEqual(summaries.map(() => `${shown.size} 条`))
    totals.announced += popped.length
    totals.summaries += summaries.length
    totals.returned += returned.length
  }

  async function useThePopup() {
    if (client.popup === null || happens(0.3)) return
    const minutes = pick(10, 30, 60)
    const action = pick('ack', 'close', 'snooze', client.popup.urgent ? 'view' : 'autohide')
    if (action === 'snooze') {
      for (const id of shown) postponed.set(id, Date.now() + minutes * MINUTE)
    }
    shown.clear()
    expect(await client.act({ action, minutes })).toMatchObject({ ok: true })
  }

  for (let day = 0; day < DAYS; day += 1) {
    service.respond = null
    client.logIn()
    await client.pass(0)
    checkMinute()
    for (let minute = 0; minute < DAY_MINUTES; minute += 1) {
      simulateMinute()
      service.respond = down > 0 ? () => errorResponse(0) : null
      await client.pass(1)
      if (down > 0) down -= 1
      else {
        checkMinute()
        await useThePopup()
      }
    }
    client.logOut()
    for (const memory of [announced, shown, postponed]) memory.clear()
    client.sleep(14 * 60)
    down = 0
  }
  expect([totals.announced > 500, totals.summaries > 50, totals.returned > 100]).toEqual([
    true,
    true,
    true,
  ])
})
