import { shallowReactive } from 'vue'
import { lookup } from '../../../core/tools/readers'
import { caliberWord, tdView } from './td_view'

/** The filters of the top bar that the open tab uses. */
const page = shallowReactive({ switches: [] as readonly string[] })

export function setTdPageSwitches(switches: string) {
  page.switches = switches.split(/\s+/)
}

const FIXED_NOTES: Readonly<Record<string, (value: string) => string | null>> = Object.freeze({
  period: (value: string) => `固定${value}`,
  shop: (value: string) => (tdView.shop === '' ? null : `不分店铺（${value}）`),
  caliber: (value: string) => (value === caliberWord('verb') ? null : `只有${value}口径`),
  company: (value: string) => (tdView.company === 'group' ? null : `不分公司（${value}）`),
})

/**
 * Notes on the top bar filters that a panel ignores. `fixed` lists each ignored filter with what
 * the panel shows instead, such as "period=最新数据日; shop=公司合计".
 */
export const fixedNotes = (fixed: string): string[] =>
  fixed.split(';').flatMap((part) => {
    const [name = '', value = ''] = part.split('=').map((text) => text.trim())
    const applies = name === 'company' || page.switches.includes(name)
    return (applies && lookup(FIXED_NOTES, name)?.(value)) || []
  })
