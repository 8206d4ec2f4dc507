/** A theme list: the problems of one kind that were found in one company's data on one day. */
import { compareTexts } from '../../../../../core/tools/collation'
import {
  allEntries,
  countOrNull,
  nonBlank,
  idOf,
  isObj,
  validEntries,
  obj,
  str,
} from '../../../../../core/tools/readers'
import { shape, text, isTrue } from '../../../../../core/tools/shapes'
import type { Accepted } from '../../../../../core/tools/shapes'

const dataDay = (value: unknown) => (/^\d{4}-\d\d-\d\d$/.test(text(value)) ? text(value) : null)

export const themeListOf = shape(
  { id: idOf, companyId: nonBlank, themeKey: nonBlank, label: nonBlank, dataDay },
  {
    batch: text,
    rowCount: countOrNull,
    pendingRows: countOrNull,
    overdueRows: countOrNull,
    urgentRows: countOrNull,
    newRows: countOrNull,
    worsenedRows: countOrNull,
    groupHeaderCount: countOrNull,
    /** Whether the whole list has to be confirmed before its rows can be handled. */
    requiresConfirmation: isTrue,
    confirmedAt: str,
    unjudgedSource: (value) => {
      const systems = obj(value)?.source_systems
      return Array.isArray(systems) ? validEntries(systems, str) : null
    },
  },
)
export type ThemeList = Accepted<typeof themeListOf>

/** Null if the response or any of its lists is malformed. */
export const themeListsOf = (response: unknown): ThemeList[] | null =>
  isObj(response) ? allEntries(response.items, themeListOf) : null

const kindOf = ({ companyId, themeKey }: ThemeList) => JSON.stringify([companyId, themeKey])

/** The latest list of each company and kind, in the order of their first appearance. */
export function latestThemeLists(lists: readonly ThemeList[]): ThemeList[] {
  const latest = new Map<string, ThemeList>()
  for (const list of lists) {
    const previous = latest.get(kindOf(list))
    if (!previous || list.dataDay > previous.dataDay) latest.set(kindOf(list), list)
  }
  return [...latest.values()]
}

export const sameKind = (one: ThemeList, other: ThemeList) => kindOf(one) === kindOf(other)

export const newestDay = (lists: readonly ThemeList[]): string =>
  lists
    .map(({ dataDay }) => dataDay)
    .sort(compareTexts)
    .at(-1) ?? ''

export const latestDataDayLists = (lists: readonly ThemeList[]): ThemeList[] =>
  lists.filter(({ dataDay }) => dataDay === newestDay(lists))

const sameList = (one: ThemeList, other: ThemeList) =>
  one.id === other.id && sameKind(one, other) && one.dataDay === other.dataDay

export const themeIsLatest = (list: ThemeList, latest: readonly ThemeList[]) =>
  latest.some((each) => sameList(list, each))

export const batchText = (batch: string): string =>
  ({ midday: '午间批', evening: '晚间批' })[batch] ?? '批次缺数'
