/*
 * Checks how names are shortened, companies are merged and incomplete people lists are rejected.
 */
import { expect, test } from 'vitest'
import { personWire } from '../records/testing'
import { companiesOf, companyNameOf, peopleOf } from './people'

test('a company name written twice, such as 素岩 · 素岩, is shortened', () => {
  // In 墨棠··墨棠 the split yields an empty part between the two names, so the parts differ and the
  // text stays as it is.
  const names = ['素岩 · 素岩', ' 墨棠 | 墨棠 ', '橙溪 橙溪', '素岩 · 橙溪', '墨棠··墨棠', ' ']
  expect(names.map(companyNameOf)).toEqual([
    '素岩',
    '墨棠',
    '橙溪',
    '素岩 · 橙溪',
    '墨棠··墨棠',
    '',
  ])
})

test('duplicate companies are removed, and a company replaces a head office of the same name', () => {
  const head = { id: 'HQ', name: '岚禾' }
  const own = { id: 'LH01', name: '岚禾 · 岚禾' }
  const other = { id: 'SH03', name: '素岩' }
  const unique = [{ id: 'LH01', name: '岚禾' }, other]
  expect(companiesOf([head, other, own])).toEqual(unique)
  // Names are compared after shortening, so 岚禾 · 岚禾 matches the head office in either order.
  expect(companiesOf([own, other, head, other])).toEqual(unique)
  expect(companiesOf([head, { id: 3, name: '远帆' }])).toBeNull()
})

test('a people list with one malformed record is rejected as a whole', () => {
  const items = (more: object) => ({
    items: [personWire({ id: 1 }), personWire({ id: 2, ...more })],
  })
  // An unreadable value in an optional field becomes null, whereas one in a required field rejects
  // the list.
  expect(peopleOf(items({ last_seen_at: 'soon' }))?.[1]).toMatchObject({ lastSeenAt: null })
  for (const more of [
    { id: 0 },
    { pending: 'no' },
    { name: ' ' },
    { roles: [{}] },
    { roles: null },
  ])
    expect(peopleOf(items(more))).toBeNull()
})
