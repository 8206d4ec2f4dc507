/** Colored lights for how up to date the data are: per company, or per shop and data source. */
import { isoDate } from '../../../../core/tools/days'
import { count, num, obj, str } from '../../../../core/tools/readers'
import { listOf, shape, text } from '../../../../core/tools/shapes'

const COLORS = ['green', 'yellow', 'red', 'gray'] as const
/**
 * Gray stands for any unknown color, so an unexpected value doesn't cost the light or the company
 * that has it.
 */
const color = (value: unknown) => COLORS.find((each) => each === value) ?? 'gray'

const readCompanies = shape({
  companies: listOf(
    shape(
      { companyId: str, companyName: str },
      { worst: color, red: count, yellow: count, dataAsOf: isoDate, runStatusText: text },
    ),
  ),
})

const readLight = shape(
  { shopCode: str, group: str },
  { shopName: str, groupText: str, color, stopDate: isoDate, dueDate: isoDate, note: text },
)

const readCompany = shape(
  {
    lights: listOf((value) => {
      // The shop's code and the group are required, so they can stand in for missing display
      // texts.
      const light = readLight(value)
      return (
        light && {
          ...light,
          shopName: light.shopName ?? light.shopCode,
          groupText: light.groupText ?? light.group,
        }
      )
    }, 400),
  },
  {
    worst: color,
    run: shape({}, { planDate: isoDate, dataAsOf: isoDate, runStatusText: text }),
    openAlerts: shape({}, { total: num, serious: num }),
  },
)

export function parseLights(value: unknown) {
  const { mode, companies } = obj(value) ?? {}
  // A list of companies decides even without a mode: `{ companies: [] }` is read as `all`.
  // Anything else is read as a single company and needs a list of `lights`.
  if (mode === 'all' || Array.isArray(companies)) {
    const all = readCompanies(value)
    return all && Object.freeze({ mode: 'all' as const, ...all })
  }
  const company = readCompany(value)
  if (company === null) return null
  // The two numbers of `openAlerts` move up one level. Null means that a number is unknown, 0 that
  // no alerts are open.
  const { openAlerts, ...lights } = company
  return Object.freeze({
    mode: 'company' as const,
    ...lights,
    openTotal: openAlerts?.total ?? null,
    openSerious: openAlerts?.serious ?? null,
  })
}
