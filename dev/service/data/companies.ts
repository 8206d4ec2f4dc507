import { COMPANIES as GROUP, oaCompanyOf } from '../../../src/core/companies'
import type { Random } from './random'

export interface Shop {
  readonly code: string
  readonly name: string
  /** Number of orders on an ordinary day. */
  readonly size: number
}

const shop = (code: string, name: string, size: number): Shop => ({ code, name, size })

const SHOPS: Readonly<Record<string, readonly Shop[]>> = {
  lanhe: [
    shop('lanhe_flag', '岚禾 1688 旗舰店', 210),
    shop('lanhe_home', '岚禾家居批发店', 130),
    shop('lanhe_direct', '岚禾厂家直供店', 64),
  ],
  suyan: [
    shop('suyan_flag', '素岩 1688 旗舰店', 160),
    shop('suyan_kitchen', '素岩厨具批发店', 95),
    shop('suyan_gift', '素岩礼品定制店', 38),
  ],
  chengxi: [
    shop('chengxi_flag', '橙溪 1688 旗舰店', 142),
    shop('chengxi_kids', '橙溪童品专营店', 77),
  ],
  motang: [
    shop('motang_flag', '墨棠 1688 旗舰店', 118),
    shop('motang_paper', '墨棠文具批发店', 83),
  ],
  yuanfan: [
    shop('yuanfan_flag', '远帆 1688 旗舰店', 126),
    shop('yuanfan_outdoor', '远帆户外用品店', 71),
  ],
}

/** Sales outside the platforms. */
const OFFLINE = shop('erp:df01', '线下代发', 0)

/** `id` is the company's code in the OA service, `site` its code on the analysis site. */
export const COMPANIES = GROUP.map(({ id, oaId, name }) => ({
  id: oaId,
  site: id,
  name,
  shops: SHOPS[id] ?? [],
}))

export type Company = (typeof COMPANIES)[number]

/** Picks the shop that a task is about, or sometimes the offline sales. */
export const pickShop = (random: Random, { shops }: Company) =>
  random.happens(0.06) ? OFFLINE : random.pick(shops)

/** Finds a company by either of its two codes. */
export const companyOf = (code: string | null | undefined) =>
  COMPANIES.find(({ id }) => id === oaCompanyOf(code)) ?? null

export const companyName = (code: string) => companyOf(code)?.name ?? ''
