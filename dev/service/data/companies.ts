/** The five companies with their shops. `id` is the service's own, `site` the analysis site's. */

export interface Shop {
  readonly code: string
  readonly name: string
  /** Orders on an ordinary day. */
  readonly size: number
}

export interface Company {
  readonly id: string
  readonly site: string
  readonly name: string
  readonly shops: readonly Shop[]
}

export const COMPANIES: readonly Company[] = [
  {
    id: 'HQ',
    site: 'lanhe',
    name: '岚禾',
    shops: [
      { code: 'lanhe_flag', name: '岚禾 1688 旗舰店', size: 210 },
      { code: 'lanhe_home', name: '岚禾家居 1688 店', size: 130 },
      { code: 'lanhe_direct', name: '岚禾厂家直供店', size: 64 },
    ],
  },
  {
    id: 'SH03',
    site: 'suyan',
    name: '素岩',
    shops: [
      { code: 'suyan_flag', name: '素岩 1688 旗舰店', size: 160 },
      { code: 'suyan_kitchen', name: '素岩厨具批发店', size: 95 },
      { code: 'suyan_gift', name: '素岩礼品定制店', size: 38 },
    ],
  },
  {
    id: 'SH01',
    site: 'chengxi',
    name: '橙溪',
    shops: [
      { code: 'chengxi_flag', name: '橙溪 1688 旗舰店', size: 142 },
      { code: 'chengxi_kids', name: '橙溪童品专营店', size: 77 },
    ],
  },
  {
    id: 'SH04',
    site: 'motang',
    name: '墨棠',
    shops: [
      { code: 'motang_flag', name: '墨棠 1688 旗舰店', size: 118 },
      { code: 'motang_paper', name: '墨棠文具批发店', size: 83 },
    ],
  },
  {
    id: 'SH02',
    site: 'yuanfan',
    name: '远帆',
    shops: [
      { code: 'yuanfan_flag', name: '远帆 1688 旗舰店', size: 126 },
      { code: 'yuanfan_outdoor', name: '远帆户外用品店', size: 71 },
    ],
  },
]

/** By either of its two codes. */
export const companyOf = (code: string | null | undefined) =>
  COMPANIES.find(({ id, site }) => id === code || site === code) ?? null

export const companyName = (code: string) => companyOf(code)?.name ?? ''
